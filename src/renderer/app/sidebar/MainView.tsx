/*
 * Draws the main view of the sidebar: two links, the favourite pages, and a collapsible group for
 * the default space and for each favourite space. The spaces and tabs providers supply the data
 * and the active page. Whether a group is open is kept in `expansion`, which comes from `Sidebar`,
 * so it outlasts a switch to the other view. A group header toggles that state, and gives way to a
 * text field while its space is being renamed.
 */
import { ChevronDown, House, Star } from 'lucide-react'
import { useLocation, useNavigate } from 'react-router'
import { ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import { useCanCustomise } from '@/workspace/focusMode'
import { QUICK_CAPTURE } from '@/workspace/pageTypes'
import { HOME_ROUTE, isCaptureRoute } from '@/workspace/routes'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Space } from '@/workspace/types'
import type { Expansion } from './expansion'
import { NameInput } from '@/components/ui/fields/NameInput'
import { PageList } from './PageList'
import { PageRow } from './PageRow'
import { NavLink, SectionLabel } from './rows'
import { useSpaceControls } from './useSpaceControls'

/** The favourite pages, the default space and the starred spaces. */
export function MainView({ expansion }: { expansion: Expansion }) {
  // Without a default space, its group is left out and each favourite page gets the name of its
  // space as a prefix, since no space id equals undefined.
  const { defaultSpace, favoriteSpaces, favoritePages } = useSpaces()
  const { active, openPath } = useTabs()
  const { pathname } = useLocation()
  const navigate = useNavigate()
  // Quick capture is recognised by the path. Without this check, Home would be highlighted there
  // too whenever the active tab has no page.
  const isCapture = isCaptureRoute(pathname)
  return (
    <>
      <ul>
        <NavLink
          icon={House}
          label="Home"
          active={!active.pageId && !isCapture}
          onClick={() => openPath(HOME_ROUTE)}
        />
        <NavLink
          icon={QUICK_CAPTURE.icon}
          label={QUICK_CAPTURE.label}
          active={isCapture}
          onClick={() => void navigate(QUICK_CAPTURE.route)}
        />
      </ul>
      {favoritePages.length > 0 && (
        <section>
          <SectionLabel icon={Star}>Favourites</SectionLabel>
          <ul>
            {favoritePages.map(({ space, page }) => (
              <PageRow
                key={page.id}
                page={page}
                active={page.id === active.pageId}
                showStar={false}
                prefixLabel={space.id === defaultSpace?.id ? undefined : space.name}
              />
            ))}
          </ul>
        </section>
      )}
      {defaultSpace && (
        <MainSpaceGroup key={defaultSpace.id} space={defaultSpace} expansion={expansion} defaultOpen />
      )}
      {favoriteSpaces.map((space) => (
        <MainSpaceGroup key={space.id} space={space} expansion={expansion} defaultOpen={false} />
      ))}
    </>
  )
}

interface MainSpaceGroupProps {
  space: Space
  expansion: Expansion
  /**
   * Counts as long as the user has not opened or closed this space.
   */
  defaultOpen: boolean
}

function MainSpaceGroup({ space, expansion, defaultOpen }: MainSpaceGroupProps) {
  const { active } = useTabs()
  const canCustomise = useCanCustomise()
  // The header is unmounted during renaming and `autoFocus` works on mount, so `takesFocus`
  // decides whether the new button gets the focus. A double click also fires two clicks, so an
  // open group closes and opens again before renaming starts.
  const { renaming, startRenaming, takesFocus, menu, dialogs } = useSpaceControls(space, expansion)
  // `isOpen` and `toggle` need the same default. With nothing stored for the default space, it
  // counts as open, and the first click must store false.
  const open = expansion.isOpen(space.id, defaultOpen)
  return (
    <section aria-label={space.name} className="mt-3.25">
      {renaming ? (
        <NameInput {...renaming} className="h-7.5 w-full px-2 text-label font-medium" />
      ) : (
        <ContextActions items={menu()} disabled={!canCustomise}>
          <button
            type="button"
            autoFocus={takesFocus}
            aria-expanded={open}
            onClick={() => expansion.toggle(space.id, defaultOpen)}
            onDoubleClick={canCustomise ? startRenaming : undefined}
            className="flex h-7.5 w-full items-center gap-1.5 rounded-control px-2 text-left text-label font-medium text-muted-foreground focus-ring -outline-offset-2 transition-colors hover:text-foreground data-[state=open]:bg-fill-2 data-[state=open]:text-foreground"
          >
            <ChevronDown className={cx('size-3.5 shrink-0', !open && '-rotate-90')} />
            <span className="truncate">{space.name}</span>
            {space.favorite && <Star className="size-2.75 shrink-0 fill-current text-faint" />}
          </button>
        </ContextActions>
      )}
      {open &&
        (space.pages.length > 0 ? (
          <PageList spaceId={space.id} pages={space.pages} activePageId={active.pageId} />
        ) : (
          <p className="px-2.5 py-1.5 text-small text-muted-foreground">No pages yet.</p>
        ))}
      {dialogs}
    </section>
  )
}
