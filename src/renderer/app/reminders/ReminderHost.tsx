import { onReminderFired, scheduleReminders } from '@platform'
import { useEffect, useEffectEvent, useState } from 'react'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { playNotificationSound } from '@/lib/notices/notify'
import { queryClient } from '@/lib/queryClient'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { WatchedPage } from '@/workspace/reminders'
import { featureOf } from '../features'
import { remindersOf } from './remindersOf'
import { createDelivery, type Deliver, type ReadPage } from './createDelivery'
import { openDeliveredStore } from './deliveredStore'
import { openCheckTimes } from './checkTimes'
import { repeat } from './repeat'

const settingOf = (typeId: unknown) => featureOf(String(typeId))?.reminders?.setting

const clearSchedule = () => void scheduleReminders([]).catch(() => undefined)

/** Shows the reminders of tasks and events as long as the workspace is open, even if its window is hidden. */
export function ReminderHost() {
  const { spaces, failed } = useSpaces()
  const { notifications, taskReminders, eventReminders } = useAppSettings().settings
  const forTasks = notifications && taskReminders
  const forEvents = notifications && eventReminders
  const [{ delivered, deliver }] = useState(() => {
    const store = openDeliveredStore()
    return { delivered: store, deliver: createDelivery(store, openCheckTimes()) }
  })

  const watchedPages = useEffectEvent((): WatchedPage[] => {
    const wanted = new Set<unknown>([forTasks && 'taskReminders', forEvents && 'eventReminders'])
    return spaces.flatMap((space) =>
      space.pages
        .filter(({ typeId }) => wanted.has(settingOf(typeId)))
        .map(({ id, typeId, name }) => ({ id, typeId, name, space: space.name })),
    )
  })

  useEffect(
    () =>
      onReminderFired((reports) => {
        delivered.refresh()
        // Every window receives this event, but only one should play the sound.
        if (reports.every(delivered.has)) return
        delivered.add(reports.map(({ key }) => key))
        playNotificationSound()
      }),
    [delivered],
  )
  // After a user has signed out, none of their reminders may be shown.
  useEffect(() => clearSchedule, [])

  useEffect(() => {
    // If the workspace could not be read, its reminders are unknown, and the current schedule stays.
    if (failed) return
    if (forTasks || forEvents) return watch(() => watchedPages(), deliver)
    clearSchedule()
  }, [forTasks, forEvents, failed, deliver])

  return null
}

/** Checks all reminders now, every minute, and whenever a list has changed. */
function watch(watchedPages: () => WatchedPage[], deliver: Deliver): () => void {
  /** The pages whose lists the current run has not read yet. If one of them changes, no other run is needed. */
  const unread = new Set<unknown>()
  const changedHere = new Set<unknown>()

  const runs = repeat(async (wanted) => {
    const now = Date.now()
    const pages = watchedPages()
    for (const { id } of pages) unread.add(id)
    const found: ReadPage[] = []
    try {
      for (const page of pages) {
        const reminders = await remindersOf(page)
        const readAt = queryClient.getQueryState([page.typeId, page.id])?.dataUpdatedAt ?? 0
        found.push({ pageId: page.id, readAt, changedHere: changedHere.delete(page.id), reminders })
        unread.delete(page.id)
        if (!wanted()) return
      }
    } finally {
      unread.clear()
    }
    await deliver(found, now)
  })

  const stopWatching = queryClient.getQueryCache().subscribe((event) => {
    // Only new data counts. If a failed read started another run, that would read the list again, and so on forever.
    if (event.type !== 'updated' || !['success', 'invalidate'].includes(event.action.type)) return
    const [type, pageId] = event.query.queryKey as unknown[]
    if (!settingOf(type)) return
    if (event.action.type === 'success' && event.action.manual) changedHere.add(pageId)
    if (!unread.has(pageId)) runs.runSoon()
  })
  return () => {
    stopWatching()
    runs.stop()
  }
}
