/*
 * Turns the refused writes into one card, with the name, the reason and any text of each. Discard
 * runs the function from useDiscard, while a single Try again button calls retryRefused and
 * appears as soon as one write can be retried.
 */
import { Button } from '@/components/ui/Button'
import { retryRefused, useRefused } from '@/workspace/records/sending/refused'
import { RefusedText } from './RefusedText'
import { UnsavedCard } from './UnsavedCard'
import { useDiscard } from './useDiscard'

/** Lists the changes that failed, because the server refused them or did not respond. */
export function RefusedCard({ open }: { open: boolean }) {
  const refused = useRefused()
  const discard = useDiscard()
  const count = refused.length
  // This return must stay below the hooks, because React needs the same hooks in the same order on
  // every render.
  if (!open) return null
  return (
    <UnsavedCard
      title={count > 1 ? `${count} changes could not be saved` : 'Your change could not be saved'}
      buttons={
        <>
          <Button variant="secondary" size="sm" onClick={discard}>
            Discard
          </Button>
          {refused.some(({ retry }) => retry) && (
            <Button size="sm" onClick={retryRefused}>
              Try again
            </Button>
          )}
        </>
      }
    >
      <ul className="mt-1.5 flex max-h-[30dvh] flex-col gap-2.5 overflow-y-auto">
        {refused.map((write, index) => {
          // A write without an entry still gets a line, with “A change” and its reason but no
          // text, and its index becomes the key.
          const { name, text } = write.entry?.summary() ?? { name: 'A change', text: '' }
          return (
            <li key={write.entry?.id ?? index}>
              <p className="wrap-break-word">
                <span className="font-medium">{name}</span>
                <span className="ml-2 text-muted-foreground">{write.reason}</span>
              </p>
              {text && <RefusedText text={text} />}
            </li>
          )
        })}
      </ul>
    </UnsavedCard>
  )
}
