import { AlertDialog } from 'radix-ui'
import { useRef, type ReactNode } from 'react'
import type { Icon } from '@/lib/menu'
import { createFocusReturn } from '@/components/ui/layers/focusReturn'
import { WindowButtons } from './WindowButtons'

interface WindowAlertProps {
  icon: Icon
  title: string
  text: string
  /** The button of the alert. It gets the focus. */
  children: ReactNode
}

/**
 * Covers the whole window, open dialogs included, for as long as it is rendered. Dragging its background moves the
 * window.
 */
export function WindowAlert({ icon: Glyph, title, text, children }: WindowAlertProps) {
  const action = useRef<HTMLDivElement>(null)
  /** Returns the focus to where it was: the alert may open while the user is typing. */
  const returnFocus = useRef<() => void>(null)
  return (
    <AlertDialog.Root open>
      <AlertDialog.Portal>
        <AlertDialog.Content
          className="fixed inset-0 z-unavailable grid place-items-center overflow-auto bg-background p-6 outline-none [--app-region:drag]"
          onOpenAutoFocus={(event) => {
            event.preventDefault()
            returnFocus.current = createFocusReturn(document.activeElement)
            action.current?.querySelector('button')?.focus()
          }}
          onCloseAutoFocus={(event) => {
            event.preventDefault()
            returnFocus.current?.()
          }}
        >
          <WindowButtons className="absolute top-0 right-0 h-11 text-muted-foreground" />
          <div className="flex max-w-100 flex-col items-center text-center">
            <span className="grid size-14 place-items-center rounded-card border border-border bg-card text-soft-foreground shadow-card">
              <Glyph className="size-6" />
            </span>
            <AlertDialog.Title className="mt-5 font-display text-dialog select-text [--app-region:no-drag]">
              {title}
            </AlertDialog.Title>
            <AlertDialog.Description className="mt-2 text-body text-balance wrap-anywhere text-soft-foreground select-text [--app-region:no-drag]">
              {text}
            </AlertDialog.Description>
            <div ref={action} className="mt-6 [--app-region:no-drag]">
              {children}
            </div>
          </div>
        </AlertDialog.Content>
      </AlertDialog.Portal>
    </AlertDialog.Root>
  )
}
