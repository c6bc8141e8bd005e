/*
 * Lays out the workspace window and holds the state that its bars, its sidebar and the page share.
 * On a wide window the sidebar is expanded or collapsed, and that choice is stored; on a narrow
 * one it is a drawer, which starts closed and is not stored. The routed page receives `shell`
 * through the outlet, so it can open the search, collapse the sidebar or use the slot beside it.
 * The scrolling element goes to `useMainScroll` and `useScrollKeys`, and `visit` counts the moves
 * that end a peek.
 */
import { useEffect, useState } from 'react'
import { Outlet, useLocation } from 'react-router'
import { MobileNav } from '@/app/phone/MobileNav'
import { MobileTopBar } from '@/app/phone/MobileTopBar'
import { Sidebar } from '@/app/sidebar/Sidebar'
import { useNewSpace } from '@/app/sidebar/useNewSpace'
import { NoticeBoundary } from '@/components/ui/NoticeBoundary'
import { closeDialogs } from '@/components/ui/layers/closeDialogs'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'
import { useStartCapture } from '@/features/capture/startCapture'
import { minimizeSession, useSessionShown } from '@/features/focus/runningSession'
import { useIdle } from '@/lib/useIdle'
import { isCovered } from '@/lib/input/keys'
import { lazyLayer } from '@/lib/lazyPage'
import { readText, writeText } from '@/lib/storage'
import { useMediaQuery, usePhone } from '@/lib/useMediaQuery'
import type { Shell } from '@/workspace/shell'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { PageBoundary } from './PageBoundary'
import { PageFoot } from './PageFoot'
import { TitleBar } from './TitleBar'
import { useMainScroll } from './useMainScroll'
import { usePeek } from './usePeek'
import { useScrollKeys } from './useScrollKeys'
import { useShortcuts } from './useShortcuts'

const CommandPalette = lazyDialog(
  'The search',
  async () => (await import('@/app/palette/CommandPalette')).CommandPalette,
)

const PageSurface = lazyLayer(async () => (await import('@/components/ui/layers/PageSurface')).PageSurface)
const TipHost = lazyLayer(async () => (await import('@/app/tips/TipHost')).TipHost)

const SIDEBAR_KEY = 'nuvra:sidebar-collapsed'
/**
 * Ends just below 1024px, so a window of exactly 1024px already has the wide layout.
 */
const NARROW = '(max-width: 1023.98px)'

/** The frame around every screen of the workspace. */
export function AppShell() {
  const phone = usePhone()
  const narrow = useMediaQuery(NARROW)
  const { pathname } = useLocation()
  const startCapture = useStartCapture()
  const hidden = useSessionShown()

  // Only the stored text `true` means collapsed. A missing or different value gives an expanded
  // sidebar.
  const [collapsed, setCollapsed] = useState(() => readText(SIDEBAR_KEY) === 'true')
  // `void` makes the effect return undefined, since React would take another result for a cleanup
  // function.
  useEffect(() => void writeText(SIDEBAR_KEY, String(collapsed)), [collapsed])
  const [drawer, setDrawer] = useState(false)
  // Closing changes only `open` and keeps the seed. `openSearch` sets both, so a seed from an
  // earlier search is not carried over.
  const [search, setSearch] = useState({ open: false, seed: '' })
  // Kept in state, not in a ref, so that the hooks below run again with the element once it is
  // mounted.
  const [area, setArea] = useState<HTMLElement | null>(null)
  const idle = useIdle()
  const [page, setPage] = useState<HTMLDivElement | null>(null)
  const [panelSlot, setPanelSlot] = useState<HTMLElement | null>(null)
  useMainScroll(area)
  useScrollKeys(area)

  // The open drawer and the peeking sidebar close when another page opens or the layout changes. They stay open if the
  // path has changed only because a new item has got its id.
  const { active } = useTabs()
  // `narrow` and `collapsed` are part of the place, so toggling the collapsed sidebar also counts
  // as a move and ends a peek.
  const placeAt = (path = '') => `${narrow} ${collapsed} ${path}`
  const place = placeAt(pathname)
  const [lastPlace, setLastPlace] = useState(place)
  const [visit, setVisit] = useState(0)
  // Setting state during the render lets React start over before it renders the children, so they
  // don't appear with the old drawer. Storing `place` first makes the condition false in the next
  // pass, which prevents a loop.
  if (place !== lastPlace) {
    setLastPlace(place)
    // If an item at `/p/new` gets the path `/p/7`, the tab's `formerPath` is `/p/new`. With the
    // same layout, `placeAt` then gives `lastPlace` again, and nothing closes. A layout change in
    // the same render makes the two differ, so the drawer does close.
    if (active.path !== pathname || placeAt(active.formerPath) !== lastPlace) {
      setVisit(visit + 1)
      setDrawer(false)
    }
  }
  const { peek, onPeekEnter, onPeekLeave } = usePeek(visit)
  const canPeek = collapsed && !narrow

  // What the drawer covers must not be reachable by keyboard either.
  const covered = narrow && drawer

  const openSearch = (seed = '') => setSearch({ open: true, seed })
  const openMenu = () => setDrawer(true)
  const closeDrawer = () => setDrawer(false)
  // On a narrow window the stored choice stays untouched, so the sidebar is as before when the
  // window gets wide again.
  const toggleSidebar = () => (narrow ? setDrawer((open) => !open) : setCollapsed((now) => !now))
  // Brings the sidebar into view. During a peek it is visible already, and expanding it would
  // change `place` and end the peek.
  const newSpace = useNewSpace(() => {
    if (narrow) setDrawer(true)
    else if (!peek) setCollapsed(false)
  })
  useShortcuts({
    // Wrapped, so that an argument from the caller cannot become the seed.
    f: () => openSearch(),
    b: () => {
      // The drawer would open behind the dialog or menu that covers the page.
      if (!hidden && !(narrow && isCovered())) toggleSidebar()
    },
    // The session, the dialogs and the drawer can each lie over the page, so they are put away
    // before the capture starts.
    q: () => {
      minimizeSession()
      closeDialogs()
      setDrawer(false)
      startCapture()
    },
  })

  const shell: Shell = {
    openSearch,
    // Reports the choice for wide windows, and says nothing about whether the drawer is open.
    isSidebarCollapsed: () => collapsed,
    setSidebarCollapsed: setCollapsed,
    panelSlot,
  }

  return (
    <div ref={setPage} className="flex h-dvh flex-col bg-background">
      <div inert={covered} className="contents">
        {phone ? (
          <MobileTopBar onMenu={openMenu} onSearch={() => openSearch()} />
        ) : (
          <TitleBar
            onToggleSidebar={toggleSidebar}
            onSearch={() => openSearch()}
            sidebarCollapsed={narrow || collapsed}
            peek={peek}
            onPeekEnter={canPeek ? onPeekEnter : undefined}
            onPeekLeave={canPeek ? onPeekLeave : undefined}
          />
        )}
      </div>
      <div className="relative flex min-h-0 flex-1">
        <NoticeBoundary
          title="The sidebar can’t be shown"
          resetKey={`${drawer} ${collapsed}`}
          onClose={closeDrawer}
        >
          <Sidebar
            collapsed={collapsed}
            peek={peek}
            onPeekEnter={onPeekEnter}
            onPeekLeave={onPeekLeave}
            drawer={narrow ? drawer : undefined}
            onCloseDrawer={closeDrawer}
            newSpace={newSpace}
          />
        </NoticeBoundary>
        <div inert={covered} className="contents">
          <div className="flex min-w-0 flex-1 flex-col">
            <div className="flex min-h-0 flex-1">
              <div className="@container min-w-0 flex-1">
                <main
                  ref={setArea}
                  // `relative`, since texts for screen readers are positioned absolutely. They would make the window
                  // scroll otherwise.
                  className="relative h-full overflow-x-hidden overflow-y-auto outline-none"
                >
                  <div className="flex min-h-full flex-col overflow-x-clip">
                    {/* The scroll bar appears over the page's margin, and does not move the content. */}
                    <div className="flex w-[100cqw] flex-1 flex-col">
                      <PageBoundary>
                        <Outlet context={shell} />
                      </PageBoundary>
                    </div>
                  </div>
                </main>
              </div>
              <div ref={setPanelSlot} className="flex min-h-0 shrink-0" />
            </div>
            <PageFoot />
          </div>
        </div>
      </div>
      <div inert={covered} className="contents">
        {phone && <MobileNav onSearch={() => openSearch()} onMenu={openMenu} />}
      </div>
      <PageSurface open={idle} page={page} />
      <NoticeBoundary title="Tips can’t be shown" resetKey={pathname}>
        <TipHost open={idle} />
      </NoticeBoundary>
      <CommandPalette
        open={search.open}
        initialQuery={search.seed}
        onOpenChange={(open) => setSearch((now) => ({ ...now, open }))}
        onToggleSidebar={toggleSidebar}
        onNewSpace={() => void newSpace.add()}
      />
    </div>
  )
}
