/*
 * Shows the reminders of an event as removable chips, with a popover that offers the ones not yet
 * set. It keeps no copy of the list: adding and removing go to the parent by the number of
 * minutes, and the chips change when new `reminders` come in. Only the open state of the popover
 * lives here.
 */
import { Bell, Plus, X } from 'lucide-react'
import { useState } from 'react'
import { PanelField } from '@/components/page/panel/panelFields'
import { moveInList } from '@/components/ui/layers/listKeys'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { formatReminder, REMINDER_OPTIONS } from '../model'

interface EventRemindersFieldProps {
  /**
   * Minutes before the start, with 0 for the start itself. They serve as React keys and as the
   * argument of `onRemove`, so each value should occur only once.
   */
  reminders: readonly number[]
  onAdd: (minutes: number) => void
  onRemove: (minutes: number) => void
}

export function EventRemindersField({ reminders, onAdd, onRemove }: EventRemindersFieldProps) {
  // The options are plain buttons, which don't close the popover by themselves, so its state is
  // controlled here.
  const [open, setOpen] = useState(false)
  // A reminder outside the fixed options, for example from an imported file, still gets a chip,
  // but isn't offered again after its removal. When no option is left, the add button disappears.
  const left = REMINDER_OPTIONS.filter((minutes) => !reminders.includes(minutes))
  return (
    <PanelField label="Reminders" icon={Bell}>
      <div className="flex flex-wrap gap-1.5">
        {reminders.map((minutes) => {
          // The same text goes into the button's label in lower case, because it stands in the
          // middle of a sentence there.
          const text = formatReminder(minutes)
          return (
            <span
              key={minutes}
              className="flex h-7 items-center gap-1 rounded-pill border border-border-strong pr-1 pl-2.5 text-small"
            >
              {text}
              <button
                type="button"
                aria-label={`Remove the ${text.toLowerCase()} reminder`}
                title="Remove this reminder"
                onClick={() => onRemove(minutes)}
                className="fingertip grid size-5 place-items-center rounded-pill text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground"
              >
                <X className="size-3" />
              </button>
            </span>
          )
        })}
        {left.length > 0 && (
          <Popover open={open} onOpenChange={setOpen}>
            <PopoverTrigger className="flex h-7 items-center gap-1.5 rounded-pill border border-dashed border-border-strong px-2.5 text-small text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground data-[state=open]:bg-fill-3">
              <Plus className="size-3.5" />
              {reminders.length > 0 ? 'Add' : 'Add a reminder'}
            </PopoverTrigger>
            <PopoverContent align="start" onKeyDown={moveInList} className="flex w-auto flex-col p-1">
              {left.map((minutes) => (
                <button
                  key={minutes}
                  type="button"
                  data-option
                  onClick={() => {
                    onAdd(minutes)
                    // Closing after each pick means that the popover adds one reminder at a time.
                    setOpen(false)
                  }}
                  className="h-menu-row rounded-menu px-2 text-left text-small focus-ring -outline-offset-2 transition-colors hover:bg-fill-2"
                >
                  {formatReminder(minutes)}
                </button>
              ))}
            </PopoverContent>
          </Popover>
        )}
      </div>
    </PanelField>
  )
}
