/*
 * Asks the user to confirm before the session is ended, while the parent controls whether the
 * question is open.
 */
import { useAuth } from '@/lib/server/auth'
import { ConfirmDialog } from './ConfirmDialog'

interface LogOutConfirmProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Called as soon as the user has confirmed. */
  onDone?: (() => void) | undefined
}

export function LogOutConfirm({ open, onOpenChange, onDone }: LogOutConfirmProps) {
  const { signOut } = useAuth()
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onOpenChange}
      title="Log out?"
      description="Do you want to Log out from your Nuvra account?"
      confirmLabel="Log out"
      destructive={false}
      onConfirm={() => {
        // The result is not awaited, so `onDone` runs while signing out may still be in progress,
        // and also if it fails later.
        void signOut()
        onDone?.()
      }}
    />
  )
}
