/*
 * Shows a dashboard page either as a grid of widgets or as statistics over a period. The settings
 * are read here and resolved against the spaces before they go to the chosen view, which reports
 * back through callbacks. Two kinds of state are kept apart: period, statistics and widgets belong
 * to the settings, while the current view and the widget that owns the side panel are tab state,
 * under keys with the page's id.
 */
import { ChartColumn, LayoutGrid, Settings2 } from 'lucide-react'
import { Breadcrumbs } from '@/components/page/Breadcrumbs'
import { PageDetailsButton } from '@/components/page/PageDetailsButton'
import { PageShell } from '@/components/page/PageShell'
import { PageTitle } from '@/components/page/PageTitle'
import { ViewSwitch } from '@/components/page/ViewSwitch'
import { IconButton } from '@/components/ui/IconButton'
import { formatDayDate } from '@/lib/dates'
import { useToday } from '@/lib/useToday'
import { useCanConfigurePage } from '@/workspace/focusMode'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { useTabState } from '@/workspace/tabState'
import type { PageProps } from '@/workspace/types'
import { Overview } from './Overview'
import { useDashboardSettings, type DashboardWidget } from './settings'
import type { PlacedPage } from '@/workspace/placedPages'
import { resolveStats, resolveWidgets } from './sources'
import { rangeOf, STATS_PERIODS } from './statistics/period'
import { StatsView } from './statistics/StatsView'
import { ViewPills } from './ViewPills'

/**
 * `as const` keeps the ids as literals, from which the type of the view state below is derived. An
 * id added here widens that type too, but shows the overview until it gets a branch of its own.
 */
const VIEWS = [
  { id: 'overview', label: 'Overview', icon: LayoutGrid, hint: 'What today looks like' },
  { id: 'stats', label: 'Statistics', icon: ChartColumn, hint: 'How it has been going' },
] as const

export function DashboardPage({ page, space }: PageProps) {
  const { settings, update } = useDashboardSettings(page.id)
  const { spaces } = useSpaces()
  const { openPage } = useTabs()
  const { openPageSettings } = usePageSettingsDialog()
  const canConfigure = useCanConfigurePage()
  // The page's id in the key keeps two dashboards from sharing their choice.
  const [view, setView] = useTabState<(typeof VIEWS)[number]['id']>(`dashboard:${page.id}:view`, 'overview')
  // One id for the whole dashboard, so opening the panel of a second widget takes it from the
  // first.
  const [panelOwner, setPanelOwner] = useTabState<string | null>(`dashboard:${page.id}:panel`, null)
  // Without a start, no dates are shown next to the choice of the period.
  const range = rangeOf(settings.period, useToday())
  // Both resolvers get this same object, so widgets and statistics are resolved against the same
  // spaces.
  const surroundings = { spaces, spaceId: space.id }
  // A new tab leaves the dashboard open in its own.
  const openSource = ({ id }: PlacedPage) => openPage(id, { newTab: true })
  const configure = () => void openPageSettings(page.id)

  // Builds on the settings that `update` hands over rather than those of this render. Only the
  // widget with this id is copied with the changes; the others keep their objects, and an unknown
  // id changes none.
  const patchWidget = (widgetId: string, changes: Partial<DashboardWidget>) =>
    update((now) => ({
      ...now,
      widgets: now.widgets.map((widget) => (widget.id === widgetId ? { ...widget, ...changes } : widget)),
    }))

  return (
    <PageShell
      bannerFor={page}
      breadcrumbs={<Breadcrumbs space={space} page={page} />}
      bannerActions={<PageDetailsButton page={page} />}
    >
      <PageTitle
        page={page}
        space={space}
        lockedTitle="This dashboard's layout is locked. Each widget still follows the lock on the page it draws from."
        aside={
          canConfigure && (
            <IconButton
              label="Dashboard settings"
              title={page.locked ? 'This page is locked' : 'Dashboard settings'}
              disabled={page.locked}
              onClick={configure}
            >
              <Settings2 />
            </IconButton>
          )
        }
      />
      <div className="mb-4 flex flex-wrap items-center justify-between gap-3 max-md:items-start">
        <ViewSwitch views={VIEWS} value={view} onChange={setView} label="Dashboard view" />
        {view === 'stats' && (
          <div className="flex flex-row-reverse items-center gap-y-1.5 max-md:flex-wrap max-md:justify-end md:grow md:gap-x-3">
            <ViewPills
              framed
              label="Statistics period"
              views={STATS_PERIODS}
              value={settings.period}
              onChange={(period) => update({ period })}
            />
            {/*
             * "This month" means the last 30 days here, not the calendar month. The dates only fill free space, so that
             * they don't move the choice of the period.
             */}
            {range.start && (
              <span className="w-0 text-label text-balance text-muted-foreground max-md:min-w-full md:grow md:text-right">{`${formatDayDate(range.start)} – ${formatDayDate(range.end)}`}</span>
            )}
          </div>
        )}
      </div>
      {view === 'stats' ? (
        <StatsView
          blocks={resolveStats(settings.stats, surroundings)}
          range={range}
          onOpen={openSource}
          onConfigure={configure}
        />
      ) : (
        <Overview
          widgets={resolveWidgets(settings.widgets, surroundings)}
          onOpen={openSource}
          onPatch={patchWidget}
          onConfigure={configure}
          panelOwner={panelOwner}
          onPanelOwner={setPanelOwner}
        />
      )}
    </PageShell>
  )
}
