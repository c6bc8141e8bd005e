import { asRecord, isRecord } from '@/lib/asRecord'
import { textOr } from '@/lib/readers'
import { pageSettingsKey, usePageSettingsStore } from '@/lib/settings/pageSettings'
import { widgetKind, type StatBlockId, type WidgetKindId } from './kinds'

export interface DashboardWidget {
  id: string
  kind: WidgetKindId
  /** Null for the first page of this kind. */
  pageId: string | null
  /** The width: one column of the grid, or both. */
  span: 'half' | 'full'
  /** Null for the first view of this kind. */
  view: string | null
  /** A choice inside the widget, such as the goal that it shows. It is reset when the view changes. */
  option: unknown
}

export interface StatsBlockSetting {
  /** Only `false` switches the block off. */
  on?: boolean
  /** Null for the first page of the block's type. */
  pageId?: string | null
}

export interface DashboardSettings {
  /** In the order of the overview. */
  widgets: readonly DashboardWidget[]
  /** A block without an entry is on, so that new kinds of blocks show up by themselves. */
  stats: Readonly<Partial<Record<StatBlockId, StatsBlockSetting>>>
  period: string
}

export const MAX_WIDGETS = 6

export const newWidget = (kind: WidgetKindId, id = `w-${kind}`): DashboardWidget => ({
  id,
  kind,
  pageId: null,
  span: 'half',
  view: null,
  option: null,
})

export const DEFAULT_SETTINGS: DashboardSettings = {
  widgets: (['tasks', 'calendar', 'habits', 'goals'] as const).map((kind) => newWidget(kind)),
  stats: {},
  period: 'month',
}

export const SETTINGS_KEY = (pageId: string) => pageSettingsKey('dashboard', pageId)

function readWidget(stored: unknown): DashboardWidget[] {
  const given = asRecord(stored)
  const kind = widgetKind(textOr(undefined)(given['kind']))?.id
  if (!kind) return []
  return [
    {
      id: textOr(`w-${kind}`)(given['id']),
      kind,
      pageId: textOr(null)(given['pageId']),
      span: given['span'] === 'full' ? 'full' : 'half',
      view: textOr(null)(given['view']),
      option: given['option'] ?? null,
    },
  ]
}

export function load(stored: unknown): DashboardSettings {
  const record = asRecord(stored)
  const { widgets, stats, period } = record
  return {
    ...record,
    widgets: Array.isArray(widgets)
      ? widgets.flatMap(readWidget).slice(0, MAX_WIDGETS)
      : DEFAULT_SETTINGS.widgets,
    stats: Object.fromEntries(Object.entries(asRecord(stats)).filter(([, block]) => isRecord(block))),
    period: textOr(DEFAULT_SETTINGS.period)(period),
  }
}

export const useDashboardSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)
