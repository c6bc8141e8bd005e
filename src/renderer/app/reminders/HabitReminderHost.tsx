import { useEffect, useEffectEvent } from 'react'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { epochOf, momentAt, todayISO } from '@/lib/dates'
import { notifyUser } from '@/lib/notices/notify'
import { readText, writeText } from '@/lib/storage'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { repeat } from './repeat'
import { rowsOf } from './rowsOf'

/** Contains the last day on which the reminder was shown, or was not needed. */
const KEY = 'nuvra:habit-reminded'
const CATCH_UP_MS = 4 * 3_600_000

/** Returns how many habits of a page are still to do today, without its examples. */
async function countOpenHabits(pageId: string, today: string, weekStartsOn: number): Promise<number> {
  const [{ habits }, { dayScore }] = await Promise.all([
    import('@/features/habits/data'),
    import('@/features/habits/model'),
  ])
  const rows = await rowsOf(habits.listQuery(pageId))
  const own = rows.filter(({ isSample }) => !isSample)
  const { due, done } = dayScore(own, today, weekStartsOn)
  return due - done
}

/** Shows once a day, at the time that the user has chosen, how many habits are still to do. */
export function HabitReminderHost() {
  const { spaces } = useSpaces()
  const { notifications, habitReminders, habitReminderAt, weekStartsOn } = useAppSettings().settings
  const on = notifications && habitReminders
  const habitPages = useEffectEvent(() =>
    spaces.flatMap(({ pages }) => pages.filter(({ typeId }) => typeId === 'habits')),
  )

  useEffect(() => {
    if (!on) return
    const runs = repeat(async (wanted) => {
      const today = todayISO()
      const late = Date.now() - (epochOf(momentAt(today, habitReminderAt)) ?? NaN)
      const pages = habitPages()
      if (readText(KEY) === today || !(late >= 0 && late <= CATCH_UP_MS) || pages.length === 0) return

      let open = 0
      for (const { id } of pages) open += await countOpenHabits(id, today, weekStartsOn)
      if (!wanted()) return
      writeText(KEY, today)
      if (open === 0) return
      notifyUser({
        title: 'Habits',
        body: open === 1 ? '1 habit still to do today.' : `${open} habits still to do today.`,
        tag: `habits-${today}`,
        source: 'habitReminders',
      })
    })
    return runs.stop
  }, [on, habitReminderAt, weekStartsOn])

  return null
}
