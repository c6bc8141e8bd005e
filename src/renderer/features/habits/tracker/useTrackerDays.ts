import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { addDays, daysFrom, startOfWeek } from '@/lib/dates'
import { useToday } from '@/lib/useToday'
import { useTabState } from '@/workspace/tabState'
import { HISTORY_RANGES, type HistoryRange } from '../settings'

export interface TrackerDays {
  /** Oldest first. The calendar week may include future days. */
  days: readonly string[]
  range: HistoryRange
  onRange: (range: HistoryRange) => void
  /** The period includes today. */
  includesToday: boolean
  /** Goes back or forward by one period, but never past today. 0 returns to today. */
  onStep: (periods: -1 | 0 | 1) => void
}

/** Returns the days that the tracker shows in this tab. */
export function useTrackerDays(pageId: string, firstRange: HistoryRange): TrackerDays {
  const { weekStartsOn } = useAppSettings().settings
  const today = useToday()
  // While this is null, the tracker follows the current date.
  const [chosenDay, setChosenDay] = useTabState<string | null>(`habits:${pageId}:anchor`, null)
  const [stored, onRange] = useTabState<HistoryRange>(`habits:${pageId}:range`, firstRange)
  const range = HISTORY_RANGES.find(({ id }) => id === stored)?.id ?? 7
  const anchor = chosenDay ?? today
  const step = range === 'cweek' ? 7 : range
  return {
    days:
      range === 'cweek'
        ? daysFrom(startOfWeek(anchor, weekStartsOn), 7)
        : daysFrom(addDays(anchor, 1 - range), range),
    range,
    onRange,
    includesToday: chosenDay === null,
    onStep(pages) {
      const next = pages === 0 ? today : addDays(anchor, pages * step)
      setChosenDay(next < today ? next : null)
    },
  }
}
