/*
 * Shows the keyboard shortcuts as a fixed reference, one section per group and one row per action.
 * Nothing here binds a key: the table is only text, so a shortcut that changes elsewhere has to be
 * changed here too.
 */
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { TypedKeys } from '@/components/ui/TypedKeys'

interface Shortcut {
  /**
   * The keys are pressed together and shown in this order. Each is also its own React key, so a
   * combination must not name the same key twice.
   */
  keys: readonly string[]
  /** Other keys for the same action. */
  keys2?: readonly string[]
  /**
   * Also the React key of the row, so it must be unique within its group.
   */
  label: string
}

const GROUPS: readonly { title: string; items: readonly Shortcut[] }[] = [
  {
    title: 'Anywhere',
    items: [
      { keys: ['Ctrl', 'F'], label: 'Search — pages, tasks, goals, events and notes' },
      { keys: ['Ctrl', 'B'], label: 'Show or hide the sidebar' },
      { keys: ['Ctrl', 'Q'], label: 'Quick capture — new capture' },
    ],
  },
  {
    title: 'On a page',
    items: [
      { keys: ['Ctrl', 'Z'], label: 'Undo the last change to this page' },
      { keys: ['Ctrl', 'Shift', 'Z'], keys2: ['Ctrl', 'Y'], label: 'Redo' },
    ],
  },
  {
    title: 'While editing a cell',
    items: [
      { keys: ['Enter'], label: 'Commit and close the editor' },
      { keys: ['Tab'], label: 'Commit and move to the next cell' },
      { keys: ['Esc'], label: 'Cancel and put the old value back' },
    ],
  },
]

export function ShortcutsSection() {
  return (
    <>
      {GROUPS.map(({ title, items }) => (
        <Section key={title} title={title}>
          {items.map(({ keys, keys2, label }) => (
            <Row key={label} label={label}>
              <span className="flex items-center gap-1 text-label text-muted-foreground">
                <Keys keys={keys} />
                {keys2 && <span className="px-1">or</span>}
                {keys2 && <Keys keys={keys2} />}
              </span>
            </Row>
          ))}
        </Section>
      ))}
      <p className="max-w-prose px-1 text-small text-muted-foreground">
        While you type in a text field, undo belongs to that field. Where nothing was typed yet, the page
        takes it.
      </p>
    </>
  )
}

/**
 * Returns an array without a wrapper, so the key caps become direct children of the row's flex
 * container and get its gap.
 */
const Keys = ({ keys }: { keys: readonly string[] }) =>
  keys.map((key) => <TypedKeys key={key}>{key}</TypedKeys>)
