/*
 * Clears all pages or refills them with examples, shows how much storage is in use and holds the
 * switch for warnings. The three parts share no state. A reset takes two steps: a button only
 * records which question to ask, and the confirmation then runs `resetAllPages` over the pages of
 * all spaces.
 */
import { Eraser, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { ConfirmDialog } from '@/components/ui/layers/Dialog'
import { Row, Section, SwitchRow } from '@/components/ui/settings/settingsForm'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { hasOwnData, resetAllPages } from '../resetAllPages'
import { formatBytes, QUOTA, storageBytes } from '../storageUse'

export function DataSection() {
  return (
    <>
      <ExampleData />
      <Storage />
      <Safety />
    </>
  )
}

function ExampleData() {
  const { spaces } = useSpaces()
  // One value for both dialogs, so they can never be open together. Null means that neither is.
  const [confirming, setConfirming] = useState<'clear' | 'restore' | null>(null)
  const [busy, setBusy] = useState(false)
  const pages = spaces.flatMap((space) => space.pages)
  // Counts only the page types that have rows of their own, since `resetAllPages` skips the
  // others. With five pages, two of them without such rows, the texts say 3. At 0 there is nothing
  // to reset and both buttons are disabled.
  const count = pages.filter(({ typeId }) => hasOwnData(typeId)).length
  const disabled = busy || count === 0

  // With false the rows are deleted, with true they are replaced by examples. `busy` keeps both
  // buttons disabled until the last page is done, so two resets started here cannot overlap. A
  // page that fails does not stop the others, because `resetAllPages` catches its error and goes
  // on.
  const reset = async (sample: boolean) => {
    setBusy(true)
    await resetAllPages(pages, sample)
    setBusy(false)
  }
  // Ignores the new state that the dialog passes, because the dialogs are opened only by the
  // buttons above.
  const onOpenChange = () => setConfirming(null)

  return (
    <Section
      title="Example data"
      description="Every page arrives filled with an instructional set — an overdue task, a habit with a broken streak, a book half-read. It is there to be read once and thrown away."
    >
      <Row label="Clear every page" hint={`Empties data of all ${count} pages that hold rows of their own.`}>
        <Button variant="secondary" size="sm" disabled={disabled} onClick={() => setConfirming('clear')}>
          <Eraser />
          Clear all
        </Button>
      </Row>
      <Row label="Put it back" hint="Refills every page with example data to show usage of it.">
        <Button variant="secondary" size="sm" disabled={disabled} onClick={() => setConfirming('restore')}>
          <Sparkles />
          Restore examples
        </Button>
      </Row>
      <ConfirmDialog
        open={confirming === 'clear'}
        onOpenChange={onOpenChange}
        title="Clear every page?"
        description={`Rows on all ${count} pages will be removed — tasks, habits, goals, events, notes, transactions, books and focus sessions. This is not covered by undo. Anything you have written on them is lost.`}
        confirmLabel="Clear everything"
        onConfirm={() => void reset(false)}
      />
      <ConfirmDialog
        open={confirming === 'restore'}
        onOpenChange={onOpenChange}
        title="Restore the example data?"
        description={`Every one of the ${count} pages is replaced with a fresh example set. Anything you have written on them is lost, and this is not covered by undo.`}
        confirmLabel="Restore examples"
        onConfirm={() => void reset(true)}
      />
    </Section>
  )
}

function Storage() {
  // Passing the function itself makes React call it once, on the first render. The number is
  // therefore a snapshot and does not follow changes made while this section stays open.
  const [bytes] = useState(storageBytes)
  // Used in both hints. The one that suggests removing an image appears only when more than 80% of
  // `QUOTA` is in use; at exactly 80% the plain hint still shows.
  const large = 'Banner images and book covers are the large entries'
  return (
    <Section title="Storage" description="Nuvra keeps this device's data in the browser store.">
      <Row
        label="Used"
        hint={
          bytes > QUOTA * 0.8
            ? `Close to the 5MB limit. ${large}; removing one frees the most.`
            : `Of roughly 5MB. ${large}.`
        }
      >
        <span className="text-small text-muted-foreground tabular-nums">{formatBytes(bytes)}</span>
      </Row>
    </Section>
  )
}

/**
 * Only stores the preference. The confirmations for example data above do not read it, so they
 * appear even when it is off.
 */
function Safety() {
  const { settings, update } = useAppSettings()
  return (
    <Section title="Safety" description="How loudly Nuvra checks before something is thrown away.">
      <SwitchRow
        label="Warn before destructive actions"
        hint="Clearing a page, deleting a space. Actions with no undo at all"
        checked={settings.safetyWarnings}
        onChange={(safetyWarnings) => update({ safetyWarnings })}
      />
    </Section>
  )
}
