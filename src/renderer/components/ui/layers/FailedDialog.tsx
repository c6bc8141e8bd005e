/*
 * Presents a small dialog in place of something that failed to show, and keeps no state of its
 * own: the parent decides through `open` whether it is there, and learns through callbacks what
 * the user chose.
 */
import { Button } from '@/components/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './Dialog'

interface FailedDialogProps {
  open: boolean
  /** What it replaces, such as "The settings". */
  name: string
  /**
   * Also runs when the dialog itself asks to change its open state, not just on a click on Close.
   */
  onClose: () => void
  /**
   * Called without `onClose`, so the parent has to reset `open` itself.
   */
  onRetry: () => void
}

/** Replaces a dialog or a menu that cannot be shown. */
export const FailedDialog = ({ open, name, onClose, onRetry }: FailedDialogProps) => (
  <Dialog open={open} onOpenChange={onClose}>
    <DialogContent className="md:max-w-sm">
      <DialogHeader>
        <DialogTitle className="pr-6">{`${name} can’t be shown`}</DialogTitle>
        <DialogDescription>
          Something in here causes an error. Everything else works as before.
        </DialogDescription>
      </DialogHeader>
      <DialogFooter>
        <Button variant="secondary" size="sm" onClick={onClose}>
          Close
        </Button>
        <Button size="sm" onClick={onRetry}>
          Try again
        </Button>
      </DialogFooter>
    </DialogContent>
  </Dialog>
)
