/*
 * Presents refused changes in a modal dialog while `open` is true, giving their number and the
 * reason of the latest one only. It holds no state: the list comes from useRefused, Discard and
 * every open change that the dialog reports go to dropRefused, and Try again goes to retryRefused.
 */
import { Button } from '@/components/ui/Button'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import { errorMessage } from '@/lib/api'
import { dropRefused, retryRefused, useRefused } from '@/workspace/records/refused'

export function RefusedDialog({ open }: { open: boolean }) {
  const refused = useRefused()
  // With 3 entries the title reads “3 changes could not be saved”; with 1 it names no number.
  const count = refused.length
  if (!open) return null
  return (
    <Dialog open onOpenChange={dropRefused}>
      <DialogContent className="md:max-w-sm" showCloseButton={false}>
        <DialogHeader>
          <DialogTitle>
            {count > 1 ? `${count} changes could not be saved` : 'Your change could not be saved'}
          </DialogTitle>
          <DialogDescription>
            {errorMessage(refused.at(-1)?.reason, 'Could not reach the server. Check your connection.')}
          </DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button variant="secondary" size="sm" onClick={dropRefused}>
            Discard
          </Button>
          {/* It may open under somebody's typing, and their Enter must not throw the text away. */}
          <Button size="sm" autoFocus onClick={retryRefused}>
            Try again
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
