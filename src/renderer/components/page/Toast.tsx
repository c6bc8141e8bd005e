import { Check, CircleAlert } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { createPortal } from 'react-dom'

interface ToastProps {
  message: string | null | undefined
  /** It says what could not be done. */
  failed?: boolean | undefined
  onDismiss: () => void
  duration?: number | undefined
}

/** Says that something is done, or could not be, and goes by itself. */
export function Toast({ message, failed = false, onDismiss, duration = 3000 }: ToastProps) {
  const dismiss = useEffectEvent(onDismiss)
  useEffect(() => {
    if (!message) return
    const timer = setTimeout(() => dismiss(), duration)
    return () => clearTimeout(timer)
  }, [message, duration])

  if (!message) return null
  const Sign = failed ? CircleAlert : Check
  return createPortal(
    <div className="pointer-events-none fixed inset-x-4 bottom-6 z-dialog flex justify-center max-md:bottom-20">
      <div
        role="status"
        className="flex h-10 max-w-full animate-fade items-center gap-2.5 rounded-pill bg-foreground pr-4.5 pl-3.5 text-small font-medium text-background shadow-menu"
      >
        <Sign className="size-4 shrink-0" />
        <span className="truncate">{message}</span>
      </div>
    </div>,
    document.body,
  )
}
