import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { addDays, daysFrom, startOfWeek } from '@/lib/dates'
import { useToday } from '@/lib/today'
import { useTabState } from '@/workspace/tabState'
import { HISTORY_RANGES, type HistoryRange } from '../settings'

export interface TrackerDays {
  /** Oldest first. The calendar week may include future days. */
  days: readonly string[]
  range: HistoryRange
  onRange: (range: HistoryRange) => void
  /** The period includes today. */
  isNow: boolean
  /** Goes back or forward by one period, but never past today. 0 returns to today. */
  onPage: (pages: -1 | 0 | 1) => void
}

/** Returns the days that the tracker shows in this tab. */
export function useTrackerDays(pageId: string, firstRange: HistoryRange): TrackerDays {
  const { weekStartsOn } = useAppSettings().settings
  const today = useToday()
  // While this is null, the tracker follows the current date.
  const [leftAt, setLeftAt] = useTabState<string | null>(`habits:${pageId}:anchor`, null)
  const [stored, onRange] = useTabState<HistoryRange>(`habits:${pageId}:range`, firstRange)
  const range = HISTORY_RANGES.find(({ id }) => id === stored)?.id ?? 7
  const anchor = leftAt ?? today
  const step = range === 'cweek' ? 7 : range
  return {
    days:
      range === 'cweek'
        ? daysFrom(startOfWeek(anchor, weekStartsOn), 7)
        : daysFrom(addDays(anchor, 1 - range), range),
    range,
    onRange,
    isNow: leftAt === null,
    onPage(pages) {
      const next = pages === 0 ? today : addDays(anchor, pages * step)
      setLeftAt(next < today ? next : null)
    },
  }
}
