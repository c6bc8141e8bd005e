/*
 * Shows the captures as a grid of cards, with a button to add one and a question before one is
 * deleted. The page builds one set of tools for all cards: pinning goes to the `captures`
 * mutations, while opening and adding go through the tabs. Deleting takes two steps: the menu
 * entry only stores the capture in state, which opens the question, and confirming it runs the
 * mutation.
 */
import { Inbox, Plus } from 'lucide-react'
import { useState } from 'react'
import { PageShell } from '@/components/page/PageShell'
import { EmptyState, ErrorState } from '@/components/page/states'
import { Button } from '@/components/ui/Button'
import { useSendTo } from '@/features/links/sendTo'
import { useToday } from '@/lib/useToday'
import { useStable } from '@/lib/useStable'
import { QUICK_CAPTURE } from '@/workspace/pageTypes'
import { captureRoute, NEW_CAPTURE_ROUTE } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { useQuickCaptureBanner } from '../banner'
import { captures, markAsFiled, useCaptures } from '../data'
import { DeleteQuestion } from '../DeleteQuestion'
import { inInboxOrder, textOf, type Capture } from '../model'
import type { CardTools } from './CaptureCard'
import { CardGrid } from './CardGrid'
import { cardMenu } from './cardMenu'
import { CardsSkeleton } from './CardsSkeleton'

/** The inbox with all captures, including those that have been sent to a page. */
export function QuickCapturePage() {
  const { data, isFetching, error, refetch } = useCaptures()
  const [banner, setBanner] = useQuickCaptureBanner()
  const { openPath } = useTabs()
  const sendTo = useSendTo()
  const today = useToday()
  // Holds the capture itself, not just its id, because the question also needs `triagedTo`. Null
  // keeps the question closed.
  const [deleting, setDeleting] = useState<Capture | null>(null)
  const add = () => openPath(NEW_CAPTURE_ROUTE)

  // `CaptureCard` is memoised and compares this object by identity, so a new one on each render
  // would render every card again.
  const tools = useStable<CardTools>({
    today,
    onOpen: ({ id }) => openPath(captureRoute(id)),
    menuOf(capture) {
      const { id, pinned } = capture
      // Sends only the id and the changed fields, not the capture as it was when the menu was
      // built.
      const update = (patch: Partial<Capture>) => captures.update.mutate({ id, patch })
      return cardMenu(capture, {
        sendTo: sendTo(
          () => textOf(capture),
          () => markAsFiled(id),
        ),
        onOpen: () => openPath(captureRoute(id)),
        onPin: () => update({ pinned: !pinned }),
        onOpenTab: () => openPath(captureRoute(id), { newTab: true }),
        onDelete: () => setDeleting(capture),
      })
    },
  })

  // Captures are shown whenever there is data, even beside an error. Without data, the error
  // appears only while no request is running, so a retry brings back the skeleton. The round
  // button is missing only for an empty list, where the empty state has its own; without data,
  // `data?.length` is undefined, which is not 0, and the button is there.
  return (
    <PageShell
      bannerFor={{ id: QUICK_CAPTURE.id, typeId: QUICK_CAPTURE.id, banner }}
      onBannerChange={setBanner}
      pageId={null}
      // Leaves room to scroll the last cards out from under the button.
      className="pb-24"
    >
      <CaptureTitle />
      {data ? (
        data.length > 0 ? (
          <CardGrid list={inInboxOrder(data)} tools={tools} />
        ) : (
          <EmptyState
            icon={Inbox}
            title="Nothing captured yet"
            description="Write the thought down now and decide where it belongs later. Anything goes here — a task, a book, a number you don't want to lose."
            action={
              <Button size="sm" onClick={add}>
                Capture something
              </Button>
            }
          />
        )
      ) : isFetching || !error ? (
        <CardsSkeleton />
      ) : (
        <ErrorState error={error} onRetry={() => void refetch()} />
      )}
      {data?.length !== 0 && (
        <button
          type="button"
          aria-label="Capture something"
          title="Capture something"
          onClick={add}
          className="fixed right-6 bottom-6 z-drawer mb-(--foot-h) grid size-13 place-items-center rounded-pill bg-primary text-primary-foreground shadow-menu focus-ring transition-colors hover:bg-primary-hover max-md:right-4 max-md:bottom-[calc(79px+env(safe-area-inset-bottom))]"
        >
          <Plus className="size-5.5" />
        </button>
      )}
      <DeleteQuestion
        open={deleting !== null}
        filed={deleting?.triagedTo}
        onOpenChange={() => setDeleting(null)}
        onConfirm={() => deleting && captures.delete.mutate(deleting.id)}
      />
    </PageShell>
  )
}

function CaptureTitle() {
  return (
    <header className="mb-4 flex items-center gap-3.5">
      <span className="page-tile size-12 rounded-[13px]">
        <QUICK_CAPTURE.icon className="size-6.5" />
      </span>
      <h1 className="font-display text-page">{QUICK_CAPTURE.label}</h1>
    </header>
  )
}
