/*
 * Catches render errors of the active page and shows a message with a retry button in its place.
 * While the message is shown, the page's queries are fetched once more, and the page is tried
 * again by itself if their data has changed. Switching to another tab or path also resets the
 * boundary.
 */
import { useQueryClient, type Query } from '@tanstack/react-query'
import { RefreshCw, TriangleAlert } from 'lucide-react'
import { useEffect, useEffectEvent, type ReactNode } from 'react'
import { PageMessage } from '@/components/page/PageMessage'
import { Button } from '@/components/ui/Button'
import { ErrorBoundary } from '@/lib/ErrorBoundary'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { titleOf } from '@/workspace/tabs/titles'

/** Keeps the sidebar and the tabs usable when the page in the active tab cannot be shown. */
export function PageBoundary({ children }: { children: ReactNode }) {
  const { active } = useTabs()
  const { resolvePage } = useSpaces()
  return (
    <ErrorBoundary
      resetKey={`${active.id} ${active.path}`}
      fallback={(retry) => (
        <PageFailed title={titleOf(active, [], resolvePage)} pageId={active.pageId} onRetry={retry} />
      )}
    >
      {children}
    </ErrorBoundary>
  )
}

interface PageFailedProps {
  title: string
  pageId: string | null
  onRetry: () => void
}

function PageFailed({ title, pageId, onRetry }: PageFailedProps) {
  const queries = useQueryClient()
  // Calls the latest `onRetry` without making it a dependency, or a new function from the parent
  // would start another refetch.
  const retry = useEffectEvent(onRetry)
  // The cached rows may be the reason, and nothing on screen reads them again.
  useEffect(() => {
    // Relies on query keys that have the page's id as their second element.
    const isOfPage = ({ queryKey }: Query) => queryKey[1] === pageId
    const data = () =>
      queries
        .getQueryCache()
        .findAll({ predicate: isOfPage })
        .map(({ state }) => state.data)
    // Taken before the refetch and compared by identity. React Query by default keeps the old
    // object when the new data is equal, so an unchanged answer does not retry, and a page that is
    // still broken does not loop.
    const before = data()
    let wanted = true
    void queries.refetchQueries({ predicate: isOfPage }).then(() => {
      if (wanted && data().some((rows, index) => rows !== before[index])) retry()
    })
    // An answer that arrives after the message is gone, or for an earlier page, must not reset the
    // boundary.
    return () => void (wanted = false)
  }, [queries, pageId])
  return (
    <div role="alert" className="flex flex-1">
      <PageMessage
        icon={TriangleAlert}
        title={`“${title}” can’t be shown`}
        text="Something on this page causes an error. Its content is still stored, and your other pages work as before."
      >
        <Button onClick={onRetry}>
          <RefreshCw />
          Try again
        </Button>
      </PageMessage>
    </div>
  )
}
