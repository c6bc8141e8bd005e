/*
 * Wraps content in an error boundary whose fallback is a floating card with a retry and a close
 * button. The boundary gets `resetKey` and the children; the remaining props go on to the card,
 * together with the retry function that the boundary supplies. The card itself remembers that it
 * was closed.
 */
import { X } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { ErrorBoundary } from '@/lib/ErrorBoundary'
import { Button } from './Button'
import { IconButton } from './IconButton'

interface NoticeBoundaryProps {
  /** Says what does not work, such as "Tips can’t be shown". */
  title: string
  resetKey?: string | undefined
  onClose?: (() => void) | undefined
  children: ReactNode
}

/** An error boundary for something without a place of its own on the page. A card in the corner reports the error. */
export const NoticeBoundary = ({ resetKey, children, ...card }: NoticeBoundaryProps) => (
  <ErrorBoundary resetKey={resetKey} fallback={(retry) => <FailedCard {...card} onRetry={retry} />}>
    {children}
  </ErrorBoundary>
)

interface FailedCardProps extends Pick<NoticeBoundaryProps, 'title' | 'onClose'> {
  onRetry: () => void
}

function FailedCard({ title, onClose, onRetry }: FailedCardProps) {
  // This state lives and dies with the card, so a card that is mounted anew is visible again.
  const [closed, setClosed] = useState(false)
  // Closing hides only the message. It does not call `onRetry`, so it does not bring the failed
  // children back.
  if (closed) return null
  return (
    <section
      role="alert"
      className="fixed right-4 bottom-4 z-tip w-[min(22rem,calc(100vw-2rem))] animate-fade rounded-popover bg-popover p-4 text-foreground shadow-menu ring-1 ring-border max-md:bottom-[calc(4.5rem+env(safe-area-inset-bottom))] forced-colors:border"
    >
      <div className="flex items-center gap-2">
        <h2 className="min-w-0 flex-1 font-semibold">{title}</h2>
        <IconButton
          size="sm"
          label="Close message"
          className="-my-1 -mr-1.5"
          onClick={() => {
            // The card hides itself first, so closing works without an `onClose` from the caller.
            setClosed(true)
            onClose?.()
          }}
        >
          <X className="size-4" />
        </IconButton>
      </div>
      <p className="mt-1.5 text-small text-soft-foreground">
        An error got in the way. Everything else works as before.
      </p>
      <div className="mt-3 flex justify-end">
        <Button variant="secondary" size="sm" onClick={onRetry}>
          Try again
        </Button>
      </div>
    </section>
  )
}
