/*
 * Warns that deleting the account is final and, if the account has a password, asks for it before
 * going on. It deletes nothing itself: submitting the form only calls `onContinue`. The password
 * and the error belong to the parent, so the dialog can be opened again with both in place, for
 * example after the server has refused the password.
 */
import { useId } from 'react'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import { DeletionError } from './DeletionError'

interface WarningDialogProps {
  open: boolean
  /**
   * False hides the password field and leaves Continue enabled, so the form can be submitted with
   * nothing typed.
   */
  hasPassword: boolean
  password: string
  onPassword: (password: string) => void
  error: string | null
  onCancel: () => void
  onContinue: () => void
}

export function WarningDialog(props: WarningDialogProps) {
  // Only an empty password blocks Continue. It is neither trimmed nor checked here, so a single
  // space is enough to go on. Any change that the dialog reports to its open state counts as a
  // cancel.
  const { open, hasPassword, password, onPassword, error, onCancel, onContinue } = props
  // Ties the label to the input with an id that is unique on the page.
  const field = useId()
  return (
    <Dialog open={open} onOpenChange={onCancel}>
      <DialogContent className="md:max-w-sm">
        <DialogHeader>
          <DialogTitle className="pr-6">Delete your account?</DialogTitle>
          <DialogDescription>
            Your account and all your pages will be removed from our servers. This can’t be undone.
          </DialogDescription>
        </DialogHeader>
        <form
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            // Handling the submit event, not a click on Continue, makes Enter in the password
            // field work too.
            event.preventDefault()
            onContinue()
          }}
        >
          {hasPassword && (
            <>
              <label htmlFor={field} className="mb-1 block text-label text-muted-foreground">
                Enter your password to confirm
              </label>
              <Input
                id={field}
                type="password"
                autoComplete="current-password"
                autoFocus
                aria-invalid={error !== null || undefined}
                value={password}
                onChange={(event) => onPassword(event.target.value)}
              />
            </>
          )}
          <DeletionError error={error} />
          <DialogFooter>
            <Button variant="secondary" size="sm" onClick={onCancel}>
              Cancel
            </Button>
            <Button type="submit" variant="danger" size="sm" disabled={hasPassword && password === ''}>
              Continue
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}
