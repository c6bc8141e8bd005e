/*
 * Builds the settings sections of a budget page: the last declaration lists them in order, partly
 * from the components above it and partly from shared section builders. The components call
 * `useBudgetSettings` with the page's id and write back through its `update`, so they share one
 * stored settings object and keep no state of their own. `update` takes either an object with the
 * changed fields or a function of the current settings. The function form is used where one change
 * has to touch several fields at once.
 */
import { Plus, Tag, Wallet } from 'lucide-react'
import { behaviourSection, propertiesSection, resetSection } from '@/components/page/settings/commonSections'
import { CurrencyRow, PillRow } from '@/components/page/settings/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settings/settingsSection'
import { VOCABULARY_COLORS } from '@/components/table/columns/tableSettings'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { MoneyInput } from '@/components/ui/fields/MoneyInput'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { VocabularyEditor } from '@/components/ui/settings/VocabularyEditor'
import { formatMoney } from '@/lib/money'
import { deletedValuesAfter } from '@/lib/settings/deletedValues'
import { vocabularyId } from '@/lib/slug'
import { KINDS, UNCATEGORISED } from './model'
import {
  categoryMeta,
  isBudgeted,
  useBudgetSettings,
  type BudgetCategory,
  type BudgetSettings,
} from './settings'
import { propertyTypes, TRANSACTION_COLUMNS } from './table/columns'

function AccountSection({ page }: PageSectionProps) {
  const { settings, update } = useBudgetSettings(page.id)
  // `load` keeps a stored null for the opening balance, so null and 0 can both occur here. The
  // input gets `openingBalance || null`, which makes the two look the same: an empty field.
  const { openingBalance, currency } = settings
  return (
    <Section description="What this page is measuring. Both change the numbers, not just how they read.">
      <Row label="Opening balance" hint="What the account held before the first transaction.">
        <MoneyInput
          aria-label="Opening balance"
          className="w-40"
          value={openingBalance || null}
          currency={currency}
          onChange={(amount) => update({ openingBalance: amount })}
        />
      </Row>
      <CurrencyRow settings={settings} update={update} />
    </Section>
  )
}

function CategoriesSection({ page }: PageSectionProps) {
  const { settings, update } = useBudgetSettings(page.id)
  const { categories, currency } = settings
  // `isBudgeted` drops categories whose limit is null, 0 or missing. It also narrows the type, so
  // the sum below can add `limit` without a check.
  const budgeted = categories.filter(isBudgeted)
  // With the untouched default categories, 6 of 8 are budgeted, and the total is that of 350, 120,
  // 90, 45, 40 and 60, which is 705.
  const total = budgeted.reduce((sum, { limit }) => sum + limit, 0)

  // Replaces the whole list in a single update. `deletedValuesAfter` compares the list before the
  // change with the one after it, so it needs `now.categories` and not `next` as its first
  // argument. If the default category is missing from the new list, it becomes null in the same
  // write, and the default type stays.
  const write = (next: BudgetCategory[]) =>
    update(({ defaults, ...now }) => ({
      ...now,
      categories: next,
      former: deletedValuesAfter(now.categories, next, now.former),
      // A new transaction must not get a deleted category.
      defaults: next.some(({ id }) => id === defaults.categoryId)
        ? defaults
        : { ...defaults, categoryId: null },
    }))

  return (
    <Section
      title="Categories and limits"
      description="What spending is filed under. No limit means not budgeted, which is not a limit of zero."
    >
      <VocabularyEditor
        items={categories}
        onChange={write}
        colors={VOCABULARY_COLORS}
        makeId={(label, items) => vocabularyId(label, items, 'cat', [UNCATEGORISED])}
        noun="category"
        emptyHint="No categories. Transactions can still be logged — they will all count as uncategorised."
        hint={
          <>
            {budgeted.length > 0 && (
              <p className="mb-2 text-small text-foreground">
                {`${budgeted.length} of ${categories.length} budgeted, ${formatMoney(total, currency)} a month in total.`}
              </p>
            )}
            Renaming keeps a category on its transactions; deleting leaves them grey under the old name.
          </>
        }
        more={{
          label: 'Limit a month',
          // Passes on only the limit, so the name and colour of the category are not part of the
          // change. A limit of null still counts as set by the user: `restoreDefault` brings a
          // cleared default back only if `limit` is undefined.
          field: ({ label, limit }, change) => (
            <MoneyInput
              aria-label={`Monthly limit for ${label}`}
              placeholder="No limit"
              value={limit}
              currency={currency}
              onChange={(amount) => change({ limit: amount })}
            />
          ),
        }}
      />
    </Section>
  )
}

function DefaultsSection({ page }: PageSectionProps) {
  const { settings, update } = useBudgetSettings(page.id)
  const { defaults, categories } = settings
  // Spreads the patch over the current defaults, because `defaults` is written as one object. With
  // `{ kind: 'expense', categoryId: 'food' }`, the patch `{ categoryId: null }` keeps the type and
  // removes only the category.
  const write = (patch: Partial<BudgetSettings['defaults']>) =>
    update({ defaults: { ...defaults, ...patch } })
  return (
    <Section description="What a transaction inherits when you create one here.">
      <PillRow
        label="Default type"
        hint="Most rows are expenses. A page for invoices wants the other one."
        options={KINDS}
        value={defaults.kind}
        onChange={(kind) => write({ kind })}
      />
      <Row
        label="Default category"
        hint="For a page that is already about one thing. Uncategorised is counted separately."
      >
        <div className="flex w-64 max-w-full justify-end">
          <ChoiceField
            overflow
            aria-label="Default category"
            options={categories}
            resolve={(id) => categoryMeta(categories, id)}
            value={defaults.categoryId}
            onChange={(categoryId) => write({ categoryId })}
            placeholder="None"
            empty="Add a category first."
            onClear={defaults.categoryId === null ? undefined : () => write({ categoryId: null })}
          />
        </div>
      </Row>
    </Section>
  )
}

/**
 * Each id is the name of a boolean field in `BudgetSettings`, so the two must be renamed together.
 * `as const` keeps the ids as literal types instead of plain strings.
 */
const BEHAVIOURS = [
  {
    id: 'confirmDelete',
    label: 'Confirm before deleting',
    hint: 'Deleting a row changes every balance after it, so the dialog names the amount.',
  },
  {
    id: 'highlightOverLimit',
    label: 'Highlight categories over their limit',
    hint: 'Off suits anyone who sets limits as targets rather than as walls.',
  },
] as const

/**
 * The ids must be the members of `BudgetView`, since the chosen one is written to `view` as it is.
 */
const VIEWS = [
  { id: 'table', label: 'Table', color: 'sky' },
  { id: 'stats', label: 'Statistics', color: 'violet' },
] as const

function DefaultViewRow({ page }: PageSectionProps) {
  const { settings, update } = useBudgetSettings(page.id)
  return (
    <PillRow
      label="Default view"
      hint="The ledger is every transaction; statistics is the same money summed."
      options={VIEWS}
      value={settings.view}
      onChange={(view) => update({ view })}
    />
  )
}

/**
 * The shared builders get the hook itself and not its result, as a hook can only be called while a
 * component renders. The property types are a function of the settings because they depend on the
 * chosen currency.
 */
export const BUDGET_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  { id: 'account', label: 'The account', icon: Wallet, Component: AccountSection },
  { id: 'categories', label: 'Categories', icon: Tag, Component: CategoriesSection },
  propertiesSection(
    useBudgetSettings,
    TRANSACTION_COLUMNS,
    'Everything a transaction can hold, in the order the ledger shows it.',
    ({ currency }) => propertyTypes(currency),
  ),
  { id: 'defaults', label: 'New transactions', icon: Plus, Component: DefaultsSection },
  behaviourSection(useBudgetSettings, BEHAVIOURS, DefaultViewRow),
  resetSection(
    useBudgetSettings,
    'This discards your categories, limits, currency, columns and behaviour settings. Your transactions are not touched — but the opening balance goes back to zero, which will move every balance on the page.',
  ),
]
