import { Lightbulb, X } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { Button } from '@/components/ui/Button'
import { IconButton } from '@/components/ui/IconButton'
import { cx } from '@/lib/cx'
import { isComposing, isCovered, takesText } from '@/lib/input/keys'
import { anchorCard } from './anchorCard'
import { useTarget } from './useTarget'

interface TipCardProps {
  title: string
  text: string
  /** The control to which the card points. While it is not on screen, the card is in the corner. */
  target?: string | undefined
  counter: string
  onClose: () => void
  onTurnOff?: (() => void) | undefined
  onBack?: (() => void) | undefined
  onNext: () => void
  nextLabel: string
}

/** Not a dialog: the page stays usable. */
export function TipCard(props: TipCardProps) {
  const { title, text, target, counter, onClose, onTurnOff, onBack, onNext, nextLabel } = props
  const card = useRef<HTMLElement>(null)
  const found = useTarget(target)
  // Another text may change the height of the card.
  useLayoutEffect(() => (found && card.current ? anchorCard(found, card.current) : undefined), [found, text])

  const onKeyDown = useEffectEvent((event: KeyboardEvent, isCapturePhase: boolean) => {
    if (event.key !== 'Escape' || event.defaultPrevented || isComposing(event)) return
    // If a text field has the focus, it handles the key first. If it has lost the focus when the event bubbles up, it
    // has used the key.
    if (takesText(event.target) && (isCapturePhase || event.target !== document.activeElement)) return
    if (isCovered() || card.current?.closest('[inert]')) return
    event.preventDefault()
    onClose()
  })
  useEffect(() => {
    const onCapture = (event: KeyboardEvent) => onKeyDown(event, true)
    const onBubble = (event: KeyboardEvent) => onKeyDown(event, false)
    // Both listeners run before the one of the page, which would close or deselect something.
    window.addEventListener('keydown', onCapture, { capture: true })
    document.addEventListener('keydown', onBubble)
    return () => {
      window.removeEventListener('keydown', onCapture, { capture: true })
      document.removeEventListener('keydown', onBubble)
    }
  }, [])

  return (
    <section
      ref={card}
      aria-label="Tip"
      className={cx(
        'fixed z-tip w-[min(22rem,calc(100vw-2rem))] rounded-popover bg-popover p-4 text-foreground shadow-menu ring-1 ring-border forced-colors:border',
        found
          ? 'animate-fade'
          : 'right-4 bottom-4 animate-sheet max-md:bottom-[calc(4.5rem+env(safe-area-inset-bottom))]',
      )}
    >
      {found && <Arrow />}
      <div className="flex items-center gap-2">
        <Lightbulb className="size-4 shrink-0 text-primary-strong" />
        <h2 className="min-w-0 flex-1 truncate font-semibold">{title}</h2>
        <IconButton size="sm" label="Close tip" onClick={onClose} className="-my-1 -mr-1.5">
          <X className="size-4" />
        </IconButton>
      </div>
      <p aria-live="polite" className="mt-1.5 text-small text-soft-foreground">
        {text}
      </p>
      <div className="mt-3 flex items-center gap-1.5">
        <span className="mr-auto text-label text-muted-foreground tabular-nums">{counter}</span>
        {onTurnOff && (
          <Button variant="ghost" size="sm" onClick={onTurnOff}>
            Turn off tips
          </Button>
        )}
        {onBack && (
          <Button variant="ghost" size="sm" onClick={onBack}>
            Back
          </Button>
        )}
        <Button size="sm" onClick={onNext}>
          {nextLabel}
        </Button>
      </div>
    </section>
  )
}

const Arrow = () => (
  <svg
    aria-hidden
    viewBox="0 0 18 9"
    className="absolute bottom-full left-(--arrow) h-[9px] w-[18px] fill-popover stroke-border in-data-[side=top]:top-full in-data-[side=top]:bottom-auto in-data-[side=top]:rotate-180"
  >
    <path d="M0 9 9 .7 18 9" />
  </svg>
)
