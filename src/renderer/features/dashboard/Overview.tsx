import { cx } from '@/lib/cx'
import { DashedBox } from './DashedBox'
import type { DashboardWidget } from './settings'
import type { CandidatePage, ResolvedWidget } from './sources'
import { WidgetCard } from './card/WidgetCard'
import { WIDGETS } from './widgets/widgets'

interface OverviewProps {
  widgets: readonly ResolvedWidget[]
  /** Opens a page in a new tab. */
  onOpen: (page: CandidatePage) => void
  onPatch: (widgetId: string, changes: Partial<DashboardWidget>) => void
  onConfigure: () => void
  /** The widget whose row is in the side panel. */
  panelOwner: string | null
  onPanelOwner: (widgetId: string | null) => void
}

export function Overview(props: OverviewProps) {
  const { widgets, onOpen, onPatch, onConfigure, panelOwner, onPanelOwner } = props
  if (widgets.length === 0)
    return (
      <DashedBox text="No widgets on this dashboard yet." action="Choose widgets" onAction={onConfigure} />
    )
  return (
    <div className="grid auto-rows-[23rem] gap-4 lg:grid-cols-2">
      {widgets.map(({ id, kind, page, view, option, span }) => {
        const Widget = WIDGETS[kind.id]
        const shared = {
          kind,
          view,
          onView: (viewId: string) => onPatch(id, { view: viewId, option: null }),
          onOpen: () => page && onOpen(page),
        }
        return (
          <div
            key={`${id} ${page?.id}`}
            className={cx(
              'min-w-0 rounded-card border border-border bg-card shadow-card',
              span === 'full' && 'lg:col-span-2',
            )}
          >
            {page ? (
              <Widget
                {...shared}
                widgetId={id}
                page={page}
                option={option}
                onOption={(chosen) => onPatch(id, { option: chosen })}
                panelOpen={panelOwner === id}
                onPanelOpen={() => onPanelOwner(id)}
                onPanelClose={() => onPanelOwner(null)}
              />
            ) : (
              <WidgetCard {...shared} page={null} />
            )}
          </div>
        )
      })}
    </div>
  )
}
