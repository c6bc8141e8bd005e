import { ArrowUpRight } from 'lucide-react'
import { useLayoutEffect, useState, type ReactNode } from 'react'
import { LockedTag } from '@/components/page/PageTitle'
import { LoadFailed, type RowsQuery } from '@/components/page/states'
import { Skeleton } from '@/components/ui/Skeleton'
import { useMeasuredWidth } from '@/lib/useMeasured'
import type { PlacedPage } from '@/workspace/placedPages'
import { ViewPills } from '../ViewPills'
import { NARROW, NarrowCard } from './NarrowCard'
import type { WidgetProps } from './widgetProps'
import { WidgetNote } from './WidgetNote'

/** The props that a page's toolbar needs inside a card. */
export interface CardTools {
  width: number
  menuAlign: 'start' | 'end'
  compact: true
}

interface WidgetCardProps extends Pick<WidgetProps, 'kind' | 'view' | 'onView' | 'onOpen'> {
  /** Null while there is no page of the widget's type. */
  page: PlacedPage | null
  /** A few words beside the title, such as "2 overdue". */
  summary?: string | null | undefined
  /** The query that reads the rows. If a refetch fails, the old rows stay on screen. */
  rows?: RowsQuery | undefined
  /** Whether the page is locked. Not needed by widgets that never edit it. */
  locked?: boolean | undefined
  toolbar?: ((tools: CardTools) => ReactNode) | undefined
  /** Dialogs in which the widget asks for confirmation. */
  dialogs?: ReactNode
  children?: ReactNode
}

/** The frame of every widget. It fills its cell in the overview's grid. */
export function WidgetCard(props: WidgetCardProps) {
  const {
    kind,
    page,
    view,
    onView,
    onOpen,
    summary,
    rows,
    locked = false,
    toolbar,
    dialogs,
    children,
  } = props
  const [card, width] = useMeasuredWidth<HTMLElement>()
  const [menuAlign, setMenuAlign] = useState<CardTools['menuAlign']>('end')
  // Menus open towards the middle of the window.
  useLayoutEffect(() => {
    const place = card.current?.getBoundingClientRect()
    if (place) setMenuAlign(place.left + place.width / 2 < innerWidth / 2 ? 'start' : 'end')
  }, [card, width])

  const ready = !rows || rows.data !== undefined
  const narrow = width > 0 && width < NARROW
  const Glyph = kind.icon
  return (
    <section
      ref={card}
      aria-label={page ? `${kind.label} — ${page.name}` : kind.label}
      data-narrow={narrow || undefined}
      className="group/card flex h-full min-w-0 flex-col p-4"
    >
      <header className="-mt-0.5 mb-0.5 flex items-start gap-2 group-data-narrow/card:flex-wrap">
        <Glyph className="mt-px size-[18px] shrink-0 text-soft-foreground" />
        <div className="min-w-0 flex-1">
          <div className="flex min-w-0 items-baseline gap-1.5">
            <h2 className="shrink-0 font-display text-card">{kind.label}</h2>
            {summary && <p className="truncate text-small text-muted-foreground">{summary}</p>}
          </div>
          {page && (
            <p className="flex min-w-0 items-center gap-1.5 text-label text-muted-foreground">
              <span className="truncate">{`${page.spaceName} · ${page.name}`}</span>
              {locked && <LockedTag />}
            </p>
          )}
        </div>
        <div className="-my-1 group-data-narrow/card:order-last group-data-narrow/card:basis-full empty:hidden">
          <ViewPills
            views={kind.views}
            value={view.id}
            onChange={onView}
            label={kind.viewsLabel ?? `${kind.label} widget view`}
          />
        </div>
        {page && (
          <button
            type="button"
            title={`Open ${page.name} in a new tab`}
            onClick={onOpen}
            className="-mx-1.5 -my-1 flex h-7 shrink-0 items-center gap-1 rounded-control px-1.5 text-small text-soft-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground"
          >
            Open
            <ArrowUpRight className="size-3.5" />
          </button>
        )}
      </header>
      {page && toolbar && (
        // Reserves the height of the toolbar while the rows are loading.
        <div className="mt-3 flex h-7 min-w-0 items-center *:flex-1">
          {ready && width > 0 && toolbar({ width, menuAlign, compact: true })}
        </div>
      )}
      {/* With this margin, exactly six rows of a list fit below a toolbar. */}
      <div className="mt-[17px] flex min-h-0 flex-1 flex-col">
        {!page ? (
          <WidgetNote>{`No ${kind.label.toLowerCase()} page yet. Create one and this fills in.`}</WidgetNote>
        ) : ready ? (
          <NarrowCard value={narrow}>{children}</NarrowCard>
        ) : rows.isError ? (
          <LoadFailed onRetry={rows.refetch}>{`Couldn’t load ${page.name}.`}</LoadFailed>
        ) : (
          <Skeletons />
        )}
      </div>
      {dialogs}
    </section>
  )
}

const Skeletons = () => (
  <div className="flex flex-col gap-3 pt-1">
    {[1, 2, 3].map((row) => (
      <Skeleton key={row} className="h-7" />
    ))}
  </div>
)
