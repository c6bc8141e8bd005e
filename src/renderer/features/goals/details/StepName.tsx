/*
 * An inline text field for the name of a step. The live text takes the focus, change and commit
 * events of the field and passes what is typed to onWrite.
 */
import { GrowingText } from '@/components/page/panel/panelFields'
import { useLiveText } from '@/components/ui/fields/useLiveText'
import { cx } from '@/lib/cx'
import type { GoalStep } from '../model'

interface StepNameProps {
  step: GoalStep
  onWrite: (title: string, undoGroup: object) => void
}

export function StepName({ step: { title, done }, onWrite }: StepNameProps) {
  // Edits the raw title, so an empty name shows the placeholder and not a substitute text.
  const live = useLiveText(title, onWrite)
  return (
    <GrowingText
      aria-label="Step name"
      placeholder="Untitled step"
      value={live.text}
      onFocus={live.begin}
      onChange={live.write}
      onCommit={live.end}
      className={cx(
        '-ml-1.5 min-w-0 flex-1 rounded-menu px-1.5 py-1.25 text-small hover:bg-fill-2 focus:bg-fill-2',
        done && 'text-muted-foreground line-through decoration-faint',
      )}
    />
  )
}
