import { ConfirmDialog } from '@/components/ui/layers/ConfirmDialog'

interface DeleteQuestionProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onConfirm: () => void
}

export const DeleteQuestion = (props: DeleteQuestionProps) => (
  <ConfirmDialog
    {...props}
    title="Delete this capture?"
    description="It hasn't been filed anywhere yet, so this removes it for good."
  />
)
