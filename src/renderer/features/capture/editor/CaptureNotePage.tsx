/*
 * Chooses what the address of a capture shows. The loaded list and the id from the address go into
 * `useAutosave`, and as long as its draft exists, the editor gets it. Otherwise the state of the
 * query decides between a message, a skeleton and an error.
 */
import { useParams } from 'react-router'
import { PageShell } from '@/components/page/PageShell'
import { EmptyState, ErrorState } from '@/components/page/states'
import { Button } from '@/components/ui/Button'
import { Skeleton } from '@/components/ui/Skeleton'
import { QUICK_CAPTURE } from '@/workspace/pageTypes'
import { captureRoute, NEW_CAPTURE } from '@/workspace/routes'
import { useAutosave, useDraftPart } from '@/workspace/writing/useAutosave'
import { captures, useCaptures } from '../data'
import { emptyCapture, isBlankCapture, type Capture } from '../model'
import { CaptureEditor } from './CaptureEditor'
import { useOpenInbox } from './useOpenInbox'

/** The page for editing a capture, or a new one. */
export function CaptureNotePage() {
  const { captureId = NEW_CAPTURE } = useParams()
  const { data, isFetching, error, refetch } = useCaptures()
  const openInbox = useOpenInbox()
  const { draft, key } = useAutosave<Capture>({
    rows: captures,
    id: captureId === NEW_CAPTURE ? null : captureId,
    stored: data,
    // A draft without an id has the address of a new capture. The first save therefore changes the
    // address while the user types.
    pathOf: (id) => captureRoute(id ?? NEW_CAPTURE),
    // A capture that the user has emptied stays pinned, since undo may restore its text.
    createEmpty: (emptied) => emptyCapture(emptied && { pinned: emptied.pinned }),
    isBlank: isBlankCapture,
    survivesDeletion: true,
  })
  // Only `undefined` means that there is no such capture. A new draft has no capture either, but
  // must still open the editor.
  const exists = useDraftPart(draft, (capture) => capture !== undefined)
  // The key comes from `useAutosave` and not from the address, which changes with the first save.
  // A key made from the address would mount the fields again and lose the focus.
  if (exists) return <CaptureEditor key={key} draft={draft} />

  // A loaded list without this capture means that it is gone. Without a list, the error appears
  // only when no request is running, so a retry shows the skeleton again.
  return (
    <PageShell width="narrow">
      {data ? (
        <EmptyState
          icon={QUICK_CAPTURE.icon}
          title="This capture is gone"
          description="It was deleted, or the link points at something that never existed."
          action={
            <Button variant="secondary" size="sm" onClick={openInbox}>
              Back to the inbox
            </Button>
          }
        />
      ) : isFetching || !error ? (
        <NoteSkeleton />
      ) : (
        <ErrorState error={error} onRetry={() => void refetch()} />
      )}
    </PageShell>
  )
}

/**
 * One bar for the title and three for the text, hidden from screen readers.
 */
function NoteSkeleton() {
  return (
    <div aria-hidden className="flex flex-col gap-3 pt-13.5">
      <Skeleton className="mb-3 h-7 w-2/3" />
      <Skeleton className="h-4" />
      <Skeleton className="h-4 w-11/12" />
      <Skeleton className="h-4 w-2/3" />
    </div>
  )
}
