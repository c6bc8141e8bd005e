/*
 * Asks the user to confirm that a capture is deleted, in words that depend on whether the capture
 * as a whole was sent to a page. The open state and the deletion itself stay with the parent.
 */
import { ConfirmDialog } from '@/components/ui/layers/ConfirmDialog'
import type { Capture } from './model'

interface DeleteQuestionProps {
  /** The page that the whole capture was sent to, if any. */
  filed: Capture['triagedTo'] | undefined
  open: boolean
  onOpenChange: (open: boolean) => void
  onConfirm: () => void
}

export const DeleteQuestion = ({ filed, ...props }: DeleteQuestionProps) => (
  <ConfirmDialog
    {...props}
    title="Delete this capture?"
    description={
      filed
        ? `What was filed in ${filed.pageName} stays there. This removes the capture for good.`
        : "It hasn't been filed anywhere yet, so this removes it for good."
    }
  />
)
