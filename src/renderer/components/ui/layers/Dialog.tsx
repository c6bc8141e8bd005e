import { CircleAlert, X } from 'lucide-react'
import { Dialog as Primitive } from 'radix-ui'
import { useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { cx } from '@/lib/cx'
import { Button } from '@/components/ui/Button'
import { isOnWindowStrip, WindowStrip } from '@/components/ui/window/WindowStrip'
import { useRegisterDialog } from './closeDialogs'
import { setFocusReturn, createFocusReturn } from './focusReturn'
import { keepOpenWhileComposing } from './Popover'

export function Dialog(props: ComponentProps<typeof Primitive.Root>) {
  useRegisterDialog(props.open, props.onOpenChange)
  return <Primitive.Root {...props} />
}

type ContentProps = ComponentProps<typeof Primitive.Content> & { showCloseButton?: boolean | undefined }

/** A panel in the middle of the window, or a sheet at the bottom of a narrow one. */
export function DialogContent(props: ContentProps) {
  return (
    <Primitive.Portal>
      <Primitive.Overlay className="fixed inset-0 z-dialog animate-fade bg-black/50" />
      <WindowStrip />
      <Panel {...props} />
    </Primitive.Portal>
  )
}

/** A component of its own, so that it mounts when the dialog opens and can remember what had the focus then. */
function Panel({
  children,
  className,
  showCloseButton = true,
  onCloseAutoFocus,
  onPointerDownOutside,
  ...props
}: ContentProps) {
  const panel = useRef<HTMLDivElement>(null)
  // Read during the first render, before a field with `autoFocus` takes the focus. Such a field may also scroll the
  // panel.
  const [returnFocus] = useState(() => createFocusReturn(document.activeElement))
  useLayoutEffect(() => {
    if (!panel.current) return
    setFocusReturn(panel.current, returnFocus)
    panel.current.scrollTop = 0
  }, [returnFocus])
  return (
    <Primitive.Content
      data-lenis-prevent
      onEscapeKeyDown={keepOpenWhileComposing}
      {...props}
      ref={panel}
      onPointerDownOutside={(event) => {
        onPointerDownOutside?.(event)
        if (isOnWindowStrip(event.detail.originalEvent.target)) event.preventDefault()
      }}
      onCloseAutoFocus={(event) => {
        onCloseAutoFocus?.(event)
        // Radix only returns the focus to a trigger of its own, and most dialogs have none.
        if (document.activeElement === document.body && !event.defaultPrevented) returnFocus()
      }}
      className={cx(
        'fixed z-dialog overflow-y-auto bg-card p-6 text-foreground shadow-dialog ring-1 ring-border outline-hidden',
        'md:top-1/2 md:left-1/2 md:max-h-[calc(100dvh-2rem)] md:w-full md:max-w-lg md:-translate-x-1/2 md:-translate-y-1/2 md:animate-dialog md:rounded-dialog',
        'max-md:inset-x-0 max-md:bottom-0 max-md:max-h-[92dvh] max-md:animate-sheet max-md:rounded-t-dialog max-md:pb-[max(1.5rem,env(safe-area-inset-bottom))]',
        className,
      )}
    >
      {children}
      {showCloseButton && (
        <Primitive.Close className="fingertip absolute top-4 right-4 rounded-check opacity-70 focus-ring transition-opacity hover:opacity-100">
          <X className="size-4" />
          <span className="sr-only">Close</span>
        </Primitive.Close>
      )}
    </Primitive.Content>
  )
}

export function DialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div {...props} className={cx('flex flex-col gap-1.5 pb-4', className)} />
}

/** In a narrow window it stays visible below long content. */
export function DialogFooter({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      {...props}
      className={cx(
        'flex justify-end gap-2 pt-4 max-md:sticky max-md:-bottom-6 max-md:-mx-6 max-md:mt-0.5 max-md:-mb-6 max-md:bg-card max-md:px-6 max-md:pb-6',
        className,
      )}
    />
  )
}

export function DialogTitle({ className, ...props }: ComponentProps<typeof Primitive.Title>) {
  return <Primitive.Title {...props} className={cx('font-display text-dialog', className)} />
}

export function DialogDescription({ className, ...props }: ComponentProps<typeof Primitive.Description>) {
  return <Primitive.Description {...props} className={cx('text-small text-muted-foreground', className)} />
}

interface ConfirmDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: string
  description?: string | undefined
  confirmLabel?: string | undefined
  destructive?: boolean | undefined
  /** The title says what has failed, and gets an error icon. */
  failed?: boolean | undefined
  onConfirm: () => void
  className?: string | undefined
}

export function ConfirmDialog({
  open,
  onOpenChange,
  title,
  description,
  confirmLabel = 'Delete',
  destructive = true,
  failed = false,
  onConfirm,
  className,
}: ConfirmDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      {/* Without a description, Radix warns unless `aria-describedby` is explicitly undefined. */}
      <DialogContent
        className={cx('md:max-w-sm', className)}
        {...(description ? {} : { 'aria-describedby': undefined })}
      >
        <DialogHeader>
          <DialogTitle className={cx('pr-6', failed && 'flex items-center gap-2.5')}>
            {failed && <CircleAlert className="size-5 shrink-0 text-danger-text" />}
            {title}
          </DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
        </DialogHeader>
        <DialogFooter>
          <Button variant="secondary" size="sm" onClick={() => onOpenChange(false)}>
            Cancel
          </Button>
          <Button
            variant={destructive ? 'danger' : 'primary'}
            size="sm"
            onClick={() => {
              onConfirm()
              onOpenChange(false)
            }}
          >
            {confirmLabel}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
