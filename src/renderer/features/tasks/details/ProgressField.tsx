/*
 * Shows the progress of a task as a bar and an editable percentage. Typed text stays local, and
 * the bar follows it, until the input is committed, cancelled or overtaken by a change of the
 * task.
 */
import { useState } from 'react'
import { PanelField } from '@/components/page/panel/panelFields'
import { TypedInput } from '@/components/ui/fields/TypedInput'
import { saveOnBlur } from '@/components/ui/fields/saveOnBlur'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { asPercent, sanitisePercent } from '@/lib/percent'
import { progressIsAuto, progressOf, tracksFocus, type Task } from '../model'

/**
 * The order matters: a value set by hand hides the computed one, and subtasks count before logged
 * time.
 */
function hintOf(task: Task): string {
  if (!progressIsAuto(task)) return 'Set by hand — 0 to reset'
  if (task.subtasks.length > 0) return 'From subtasks'
  return tracksFocus(task) ? 'From logged time' : 'Not tracked'
}

interface ProgressFieldProps {
  task: Task
  /** Called with a whole percentage. 0 returns to the computed progress. */
  onChange: (percent: string) => void
}

export function ProgressField({ task, onChange }: ProgressFieldProps) {
  const progress = progressOf(task)
  const shown = progress === null ? '' : String(asPercent(progress))
  // Null means that nothing is being typed, while an empty string means that the field was
  // emptied.
  const [typed, setTyped] = useState<string | null>(null)
  // Discards the typed text when the progress of the task changes.
  const [previous, setPrevious] = useState(shown)
  // Setting state during rendering makes React render again at once, before the old text is shown.
  // The condition is false by then, which prevents a loop.
  if (previous !== shown) {
    setPrevious(shown)
    setTyped(null)
  }
  const text = typed ?? shown
  // `text` still holds the typed value after the reset, as it belongs to this render. An unchanged
  // value isn't sent, and an emptied field sends "0", which returns to the computed progress.
  const commit = () => {
    setTyped(null)
    if (text !== shown) onChange(text || '0')
  }
  return (
    <PanelField label="Progress" hint={hintOf(task)}>
      <div className="flex h-7 items-center gap-2">
        <ProgressBar percent={text ? Number(text) : asPercent(progress)} className="flex-1" />
        <span className="flex items-center rounded-menu pr-1 font-display focus-within:bg-fill-2 hover:bg-fill-2">
          <TypedInput
            value={text}
            inputMode="numeric"
            aria-label="Progress percentage"
            placeholder="—"
            onChange={(event) => setTyped(sanitisePercent(event.target.value))}
            onCancel={() => setTyped(null)}
            {...saveOnBlur(commit)}
            className="h-7 w-6.5 bg-transparent text-right font-medium tabular-nums outline-none placeholder:font-normal placeholder:text-faint"
          />
          <span aria-hidden className="pl-1 text-small text-muted-foreground">
            %
          </span>
        </span>
      </div>
    </PanelField>
  )
}
