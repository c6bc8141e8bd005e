import { useId } from 'react'
import { Button } from '@/components/ui/Button'
import { retryRefused, useRefused } from '@/workspace/records/sending/refused'
import { RefusedText } from './RefusedText'
import { useDiscard } from './useDiscard'

/**
 * Lists the changes that the server has refused. It does not take the focus, so that the user can go on typing, and
 * stays until one of its buttons is pressed.
 */
export function RefusedCard({ open }: { open: boolean }) {
  const refused = useRefused()
  const discard = useDiscard()
  const id = useId()
  const count = refused.length
  if (!open) return null
  return (
    <div
      role="dialog"
      aria-labelledby={id}
      aria-describedby={`${id}-changes`}
      className="flex animate-fade flex-wrap items-end justify-end gap-x-6 gap-y-3 border-t border-border bg-card px-4 py-3.5 md:px-6"
    >
      <div className="min-w-0 flex-1 basis-72">
        <h2 id={id} className="text-small font-semibold">
          {count > 1 ? `${count} changes could not be saved` : 'Your change could not be saved'}
        </h2>
        <ul id={`${id}-changes`} className="mt-1.5 flex max-h-[30dvh] flex-col gap-2.5 overflow-y-auto">
          {refused.map((write, place) => {
            const { name, text } = write.entry?.summary() ?? { name: 'A change', text: '' }
            return (
              <li key={write.entry?.id ?? place} className="text-small">
                <p className="wrap-break-word">
                  <span className="font-medium">{name}</span>
                  <span className="ml-2 text-muted-foreground">{write.reason}</span>
                </p>
                {text && <RefusedText text={text} />}
              </li>
            )
          })}
        </ul>
      </div>
      <div className="flex gap-2">
        <Button variant="secondary" size="sm" onClick={discard}>
          Discard
        </Button>
        {refused.some(({ retry }) => retry) && (
          <Button size="sm" onClick={retryRefused}>
            Try again
          </Button>
        )}
      </div>
    </div>
  )
}
