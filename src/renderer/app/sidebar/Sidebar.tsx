import { cx } from '@/lib/cx'
import { HOME_ROUTE } from '@/workspace/routes'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'

export interface SidebarProps {
  collapsed: boolean
  peek: boolean
  onPeekEnter: () => void
  onPeekLeave: () => void
  /** Only in narrow windows, where the sidebar is a drawer. */
  drawer?: boolean | undefined
  onCloseDrawer: () => void
}

const row =
  'h-8 w-full truncate rounded-control px-2.5 text-left text-row focus-ring -outline-offset-2 hover:bg-fill-2'

/** For now a plain list of the pages. */
export function Sidebar({ collapsed, drawer }: SidebarProps) {
  const { spaces } = useSpaces()
  const { active, openPage, openPath } = useTabs()
  if (drawer === undefined ? collapsed : !drawer) return null
  return (
    <nav
      aria-label="Pages"
      className={cx(
        'w-65 shrink-0 overflow-y-auto border-r border-border bg-chrome p-2 text-soft-foreground',
        drawer && 'absolute inset-y-0 left-0 z-drawer',
      )}
    >
      <button type="button" className={row} onClick={() => openPath(HOME_ROUTE)}>
        Home
      </button>
      {spaces.map((space) => (
        <section key={space.id}>
          <h2 className="px-2.5 pt-4 pb-1 text-label text-muted-foreground">{space.name}</h2>
          {space.pages.map((page) => (
            <button
              key={page.id}
              type="button"
              aria-current={active.pageId === page.id ? 'page' : undefined}
              className={cx(row, 'aria-[current]:bg-fill-3')}
              onClick={() => openPage(page.id)}
            >
              {page.name}
            </button>
          ))}
        </section>
      ))}
    </nav>
  )
}
