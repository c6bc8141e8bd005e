/*
 * Builds the settings sections of a Trips page: money, behaviour and reset. They share
 * `useTripsSettings`, so a change in one of them goes to the settings of the same page. The money
 * section also looks through the spaces for Budget pages, since expenses can be sent only if there
 * is one to choose.
 */
import { Wallet } from 'lucide-react'
import { behaviourSection, resetSection } from '@/components/page/settings/commonSections'
import { CurrencyRow } from '@/components/page/settings/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settings/settingsSection'
import { SelectField } from '@/components/ui/fields/SelectField'
import { Row, Section, SwitchRow } from '@/components/ui/settings/settingsForm'
import { pagesOfType, placedName } from '@/workspace/placedPages'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTripsSettings } from './settings'

/**
 * The link has three states: without a Budget page a note asks for one, with the link off there is
 * just the switch, and with it on the page can be chosen as well.
 */
function MoneySection({ page }: PageSectionProps) {
  const { settings, update } = useTripsSettings(page.id)
  const { spaces } = useSpaces()
  const { budgetLink, budgetPageId } = settings
  const budgets = pagesOfType(spaces, 'budget').map((each) => ({ id: each.id, label: placedName(each) }))
  // Undefined if no page was chosen or the chosen one is gone. The switch then takes the first
  // Budget page: with a stored id "x" and just page "y" left, it stores "y". Without any Budget
  // page it stores null.
  const chosen = budgets.find(({ id }) => id === budgetPageId)
  return (
    <Section description="Where this page's trip expenses go.">
      <SwitchRow
        label="Send to a Budget page"
        hint="Each expense you add to a trip is also added there, as Travel, with the trip's name at the end of its note. Editing or deleting it here changes it there too."
        checked={budgetLink}
        // If the Budget page was deleted, the user must still be able to turn this off.
        disabled={budgets.length === 0 && !budgetLink}
        onChange={(on) => update({ budgetLink: on, budgetPageId: (chosen ?? budgets[0])?.id ?? null })}
      />
      {budgetLink && budgets.length > 0 && (
        <Row label="Budget page" hint="New expenses go here. Ones already sent stay where they are.">
          <SelectField
            aria-label="Budget page"
            options={budgets}
            value={budgetPageId}
            onChange={(id) => update({ budgetPageId: id })}
          />
        </Row>
      )}
      {budgets.length === 0 && (
        <p className="border-t border-border py-3 text-small text-muted-foreground">
          Make a Budget page first to send expenses to it.
        </p>
      )}
      <CurrencyRow settings={settings} update={update} />
    </Section>
  )
}

/**
 * The id is the name of a field in `TripsSettings`, so the two must be renamed together.
 */
const BEHAVIOURS = [
  {
    id: 'confirmDelete',
    label: 'Confirm before deleting a trip',
    hint: 'A trip takes its plan, places and photos with it.',
  },
] as const

export const TRIPS_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  { id: 'money', label: 'Money', icon: Wallet, Component: MoneySection },
  behaviourSection(useTripsSettings, BEHAVIOURS),
  resetSection(
    useTripsSettings,
    'This turns off sending expenses to a Budget page and resets the currency. Your trips are not touched.',
  ),
]
