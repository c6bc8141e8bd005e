import { useId } from 'react'
import { Button } from '@/components/ui/Button'
import { dropRefused, retryRefused, useRefused } from '@/workspace/records/sending/refused'

/** Takes no focus, so that whoever is typing goes on, and stays until one of its buttons is pressed. */
export function RefusedCard({ open }: { open: boolean }) {
  const refused = useRefused()
  const id = useId()
  const count = refused.length
  if (!open) return null
  return (
    // Above the places of the toast and of the bar that sends a selection: either could hide the buttons.
    <div aria-live="polite" className="absolute bottom-20 left-5 z-20 w-80 max-md:left-4">
      <div
        role="dialog"
        aria-labelledby={id}
        aria-describedby={`${id}-reason`}
        className="animate-pop rounded-popover bg-popover p-4 text-foreground shadow-menu ring-1 ring-border"
      >
        <h2 id={id} className="text-small font-semibold">
          {count > 1 ? `${count} changes could not be saved` : 'Your change could not be saved'}
        </h2>
        <p id={`${id}-reason`} className="mt-1 text-small text-muted-foreground">
          {refused.at(-1)?.reason}
        </p>
        <div className="mt-3.5 flex justify-end gap-2">
          <Button variant="secondary" size="sm" onClick={dropRefused}>
            Discard
          </Button>
          {refused.some(({ again }) => again) && (
            <Button size="sm" onClick={retryRefused}>
              Try again
            </Button>
          )}
        </div>
      </div>
    </div>
  )
}
