import { useId } from 'react'
import { Button } from '@/components/ui/Button'
import { dismissNoRoom } from '@/workspace/records/sending/noRoom'

/** Says that unsaved changes exist only in this window. */
export function NoRoomCard({ open }: { open: boolean }) {
  const id = useId()
  if (!open) return null
  return (
    <div
      role="dialog"
      aria-labelledby={id}
      aria-describedby={`${id}-text`}
      className="flex animate-fade flex-wrap items-end justify-end gap-x-6 gap-y-3 border-t border-border bg-card px-4 py-3.5 md:px-6"
    >
      <div className="min-w-0 flex-1 basis-72 text-small">
        <h2 id={id} className="font-semibold">
          Unsaved changes don’t fit on this device
        </h2>
        <p id={`${id}-text`} className="mt-1 text-muted-foreground">
          The server hasn’t confirmed your latest changes, and this device has no room to keep them. You can
          go on, but leave Nuvra open until they are saved.
        </p>
      </div>
      <Button variant="secondary" size="sm" onClick={dismissNoRoom}>
        Close
      </Button>
    </div>
  )
}
