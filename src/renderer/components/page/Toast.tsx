import { Check, CircleAlert } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { createPortal } from 'react-dom'

interface ToastProps {
  message: string | null | undefined
  /** The message reports a failure. */
  failed?: boolean | undefined
  onDismiss: () => void
}

/** In ms: one second to notice the message, and half a second per word. */
const timeToRead = (message: string) => Math.max(3000, 1000 + message.split(' ').length * 500)

/** A short message that disappears by itself. */
export function Toast({ message, failed = false, onDismiss }: ToastProps) {
  const dismiss = useEffectEvent(onDismiss)
  useEffect(() => {
    if (!message) return
    const timer = setTimeout(() => dismiss(), timeToRead(message))
    return () => clearTimeout(timer)
  }, [message])

  if (!message) return null
  const Glyph = failed ? CircleAlert : Check
  return createPortal(
    <div className="pointer-events-none fixed inset-x-4 bottom-6 z-dialog mb-(--foot-h) flex justify-center max-md:bottom-20">
      <div
        role="status"
        className="flex min-h-10 max-w-xl animate-fade items-center gap-2.5 rounded-sheet bg-foreground py-2 pr-4.5 pl-3.5 text-small font-medium text-background shadow-menu"
      >
        <Glyph className="size-4 shrink-0" />
        <span className="min-w-0 wrap-break-word">{message}</span>
      </div>
    </div>,
    document.body,
  )
}
