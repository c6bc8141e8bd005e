import { onReminderFired, scheduleReminders } from '@platform'
import { useEffect, useEffectEvent, useState } from 'react'
import { useAppSettings } from '@/lib/appSettingsProvider'
import { playNotificationSound } from '@/lib/notify'
import { queryClient } from '@/lib/queryClient'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { remindersOf, type Reminder, type WatchedPage } from './collect'
import { createDelivery, type Deliver } from './deliver'
import { openDelivered } from './delivered'
import { repeat } from './repeat'

const WATCHED: readonly unknown[] = ['tasks', 'calendar']

const clearSchedule = () => void scheduleReminders([]).catch(() => undefined)

/** Turns the reminders of tasks and events into notices for as long as the workspace is open, hidden or not. */
export function ReminderHost() {
  const { spaces, failed } = useSpaces()
  const { notifications, taskReminders, eventReminders } = useAppSettings().settings
  const forTasks = notifications && taskReminders
  const forEvents = notifications && eventReminders
  const [{ delivered, deliver }] = useState(() => {
    const store = openDelivered()
    return { delivered: store, deliver: createDelivery(store) }
  })

  const watchedPages = useEffectEvent((): WatchedPage[] =>
    spaces.flatMap((space) =>
      space.pages
        .filter(({ typeId }) => (typeId === 'tasks' && forTasks) || (typeId === 'calendar' && forEvents))
        .map(({ id, typeId, name }) => ({ id, typeId, name, space: space.name })),
    ),
  )

  useEffect(
    () =>
      onReminderFired((reports) => {
        if (reports.length === 0) return
        delivered.add(reports.map(({ key }) => key))
        playNotificationSound()
      }),
    [delivered],
  )
  // Nothing of a workspace may be shown once its user has signed out.
  useEffect(() => clearSchedule, [])

  useEffect(() => {
    // A workspace that could not be read says nothing about its reminders.
    if (failed) return
    if (forTasks || forEvents) return watch(() => watchedPages(), deliver)
    clearSchedule()
  }, [forTasks, forEvents, failed, deliver])

  return null
}

/** Works out all reminders now, every minute, and whenever a list changed. */
function watch(watchedPages: () => WatchedPage[], deliver: Deliver): () => void {
  /** The lists that the run under way has still to read; it sees their changes anyway. */
  const ahead = new Set<unknown>()

  const runs = repeat(async (wanted) => {
    const pages = watchedPages()
    for (const { id } of pages) ahead.add(id)
    const reminders: Reminder[] = []
    try {
      for (const page of pages) {
        reminders.push(...(await remindersOf(page)))
        ahead.delete(page.id)
        if (!wanted()) return
      }
    } finally {
      ahead.clear()
    }
    await deliver(reminders)
  })

  const stopWatching = queryClient.getQueryCache().subscribe((event) => {
    // Only new data counts: a read that fails would otherwise have itself asked for again, without end.
    if (event.type !== 'updated' || !['success', 'invalidate'].includes(event.action.type)) return
    const [type, pageId] = event.query.queryKey as unknown[]
    if (WATCHED.includes(type) && !ahead.has(pageId)) runs.soon()
  })
  return () => {
    stopWatching()
    runs.stop()
  }
}
