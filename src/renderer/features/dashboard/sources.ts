import type { View } from '@/components/page/ViewSwitch'
import { pagesOfType, type PlacedPage } from '@/workspace/placedPages'
import type { Space } from '@/workspace/types'
import { STAT_BLOCKS, widgetKind, widgetView, type StatBlock, type WidgetKind } from './kinds'
import type { DashboardSettings, DashboardWidget } from './settings'

/** All spaces, and the id of the one that the dashboard is in. Pages of that space come first. */
interface Surroundings {
  spaces: readonly Space[]
  spaceId: string
}

export interface ResolvedWidget extends Omit<DashboardWidget, 'kind' | 'view'> {
  kind: WidgetKind
  view: View<string>
  page: PlacedPage | null
}

export interface ResolvedStatBlock extends StatBlock {
  on: boolean
  page: PlacedPage | null
}

/** Returns the pages that a widget or a statistics block of this type can show. */
export function candidatePages({ spaces, spaceId }: Surroundings, typeId: string): PlacedPage[] {
  const own = spaces.filter(({ id }) => id === spaceId)
  const others = spaces.filter(({ id }) => id !== spaceId)
  return pagesOfType([...own, ...others], typeId)
}

/** Returns the chosen page if it still exists, or else the first one. */
function sourcePage(surroundings: Surroundings, typeId: string, pageId: string | null | undefined) {
  const pages = candidatePages(surroundings, typeId)
  return pages.find(({ id }) => id === pageId) ?? pages[0] ?? null
}

export function resolveWidgets(
  widgets: readonly DashboardWidget[],
  surroundings: Surroundings,
): ResolvedWidget[] {
  return widgets.flatMap((widget) => {
    const kind = widgetKind(widget.kind)
    if (!kind) return []
    const page = sourcePage(surroundings, kind.id, widget.pageId)
    return [{ ...widget, kind, page, view: widgetView(kind, widget.view) }]
  })
}

export function resolveStats(
  stats: DashboardSettings['stats'],
  surroundings: Surroundings,
): ResolvedStatBlock[] {
  return STAT_BLOCKS.map((block) => ({
    ...block,
    on: stats[block.id]?.on !== false,
    page: sourcePage(surroundings, block.id, stats[block.id]?.pageId),
  }))
}

export const pageLabel = ({ spaceName, name }: Pick<PlacedPage, 'spaceName' | 'name'>) =>
  `${spaceName} · ${name}`
