/*
 * Lays out the widgets of a dashboard in a grid and keeps the pressed card in place when the side
 * panel opens or closes. Choices of view, option and panel go up through the props and are not
 * stored here. For the panel, the order matters: the card's position is measured first, then the
 * owner changes, and a layout effect corrects the scroll position before the browser paints.
 */
import { useLayoutEffect, useRef } from 'react'
import { LoadFailed } from '@/components/page/states'
import { cx } from '@/lib/cx'
import { ErrorBoundary } from '@/lib/ErrorBoundary'
import { scrollersAround } from '@/lib/input/drag'
import { EmptyView } from './EmptyView'
import type { DashboardWidget } from './settings'
import type { PlacedPage } from '@/workspace/placedPages'
import type { ResolvedWidget } from './sources'
import { WidgetCard } from './card/WidgetCard'
import { WIDGETS } from './widgets/widgets'

interface OverviewProps {
  widgets: readonly ResolvedWidget[]
  /** Opens a page in a new tab. */
  onOpen: (page: PlacedPage) => void
  onPatch: (widgetId: string, changes: Partial<DashboardWidget>) => void
  onConfigure: () => void
  /** The widget whose row is in the side panel. */
  panelOwner: string | null
  onPanelOwner: (widgetId: string | null) => void
}

export function Overview(props: OverviewProps) {
  const { widgets, onOpen, onPatch, onConfigure, panelOwner } = props
  const grid = useRef<HTMLDivElement>(null)
  /** The card whose panel is about to open or close, and its top edge in the viewport before that. */
  const pressedCard = useRef<[card: Element, top: number] | null>(null)
  // `next` is the widget's id to open its panel and null to close it. The position must be read
  // before the parent hears of the change, while the old layout still stands.
  const setPanelOwner = (widgetId: string, next: string | null) => {
    // Escaped because an id could hold characters that would end the quoted selector.
    const card = grid.current?.querySelector(`[data-widget="${CSS.escape(widgetId)}"]`)
    pressedCard.current = card ? [card, card.getBoundingClientRect().top] : null
    props.onPanelOwner(next)
  }
  // The panel narrows the grid, which may then have one column instead of two. Scrolls so that the card stays in place.
  useLayoutEffect(() => {
    const [card, top] = pressedCard.current ?? []
    const page = card && scrollersAround(card, 'y')[0]
    // A card that was at 300 px and lands at 700 px after the grid lost a column adds 400 to
    // `scrollTop`, which brings it back to 300.
    if (page && top !== undefined) page.scrollTop += card.getBoundingClientRect().top - top
    // Cleared so that a later change of the owner from elsewhere doesn't scroll by an old
    // measurement.
    pressedCard.current = null
  }, [panelOwner])
  if (widgets.length === 0)
    return (
      <EmptyView text="No widgets on this dashboard yet." action="Choose widgets" onAction={onConfigure} />
    )
  return (
    <div className="@container">
      <div ref={grid} className="grid auto-rows-[23rem] gap-4 @xl:grid-cols-2">
        {widgets.map(({ id, kind, page, view, option, span }) => {
          const Widget = WIDGETS[kind.id]
          const shared = {
            kind,
            view,
            // Resets the option, which was chosen for the view being left.
            onView: (viewId: string) => onPatch(id, { view: viewId, option: null }),
            // Does nothing for a widget without a page.
            onOpen: () => page && onOpen(page),
          }
          // The key holds the page's id too, so a widget that draws from another page is mounted
          // anew, with fresh state and a fresh error boundary.
          return (
            <div
              key={`${id} ${page?.id}`}
              data-widget={id}
              className={cx(
                'min-w-0 rounded-card border border-border bg-card shadow-card',
                span === 'full' && '@xl:col-span-2',
              )}
            >
              {page ? (
                <ErrorBoundary
                  resetKey={`${view.id} ${JSON.stringify(option)}`}
                  fallback={(retry) => (
                    <WidgetCard {...shared} page={page}>
                      <LoadFailed onRetry={retry}>{`${page.name} can’t be shown here.`}</LoadFailed>
                    </WidgetCard>
                  )}
                >
                  <Widget
                    {...shared}
                    widgetId={id}
                    page={page}
                    option={option}
                    onOption={(chosen) => onPatch(id, { option: chosen })}
                    panelOpen={panelOwner === id}
                    onPanelOpen={() => setPanelOwner(id, id)}
                    onPanelClose={() => setPanelOwner(id, null)}
                  />
                </ErrorBoundary>
              ) : (
                <WidgetCard {...shared} page={null} />
              )}
            </div>
          )
        })}
      </div>
    </div>
  )
}
