/*
 * Shows a notice while open is true. It keeps no state of its own: Close only calls dismissNoRoom,
 * and the card goes away once its parent passes a false open.
 */
import { Button } from '@/components/ui/Button'
import { dismissNoRoom } from '@/workspace/records/sending/noRoom'
import { UnsavedCard } from './UnsavedCard'

/** Says that unsaved changes exist only in this window. */
export function NoRoomCard({ open }: { open: boolean }) {
  if (!open) return null
  return (
    <UnsavedCard
      title="Unsaved changes don’t fit on this device"
      buttons={
        <Button variant="secondary" size="sm" onClick={dismissNoRoom}>
          Close
        </Button>
      }
    >
      <p className="mt-1 text-muted-foreground">
        The server hasn’t confirmed your latest changes, and this device has no room to keep them. You can go
        on, but leave Nuvra open until they are saved.
      </p>
    </UnsavedCard>
  )
}
