import type { DeliveryReport, ReminderItem } from '../bridge/contract.ts'
import type { Shell } from '../shell/port.ts'
import type { Group } from './requests.ts'

/** The longest delay of the timer. Timers stop while the machine sleeps, so a long one would fire late. */
const MAX_DELAY_MS = 60_000
const SLOP_MS = 500
const FIRED_TTL_MS = 24 * 60 * 60 * 1000

interface Reminders {
  requests: Group<'reminders'>
  resumed: () => void
  stopReminders: () => void
}

/** Shows reminders when they are due. The web page cannot do this: the timers of a hidden window are slowed down. */
export function registerReminders(shell: Pick<Shell, 'notify' | 'show' | 'emit'>): Reminders {
  let items: ReminderItem[] = []
  let timer: NodeJS.Timeout | undefined
  const fired = new Map<string, number>()

  function prune(now: number) {
    for (const [key, at] of fired) if (now - at > FIRED_TTL_MS) fired.delete(key)
  }

  /** A reminder that was postponed after it was shown is due again, although its key may be the same. */
  const isFired = ({ key, at }: ReminderItem) => (fired.get(key) ?? -Infinity) >= at - SLOP_MS

  function schedule() {
    clearTimeout(timer)
    if (items.length === 0) return
    const earliest = items.reduce((min, item) => Math.min(min, item.at), Infinity)
    timer = setTimeout(tick, Math.min(Math.max(earliest - Date.now(), 0), MAX_DELAY_MS))
  }

  function tick() {
    const now = Date.now()
    const due = items.filter((item) => item.at <= now + SLOP_MS)
    if (due.length > 0) {
      items = items.filter((item) => item.at > now + SLOP_MS)
      for (const item of due) {
        fired.set(item.key, now)
        void shell.notify({ title: item.title, body: item.body, onClick: () => shell.show() })
      }
      prune(now)
      shell.emit(
        'reminders:fired',
        due.map(({ key, at }): DeliveryReport => ({ key, at })),
      )
    }
    schedule()
  }

  return {
    requests: {
      'reminders:set': (list) => {
        prune(Date.now())
        items = (Array.isArray(list) ? (list as unknown[]) : [])
          .map(parseReminder)
          .filter((item) => item !== null && !isFired(item)) as ReminderItem[]
        schedule()
        return items.length
      },
    },
    resumed() {
      if (items.length > 0) tick()
    },
    stopReminders() {
      items = []
      clearTimeout(timer)
    },
  }
}

function parseReminder(entry: unknown): ReminderItem | null {
  if (typeof entry !== 'object' || entry === null) return null
  const { key, at, title, body } = entry as Record<keyof ReminderItem, unknown>
  if (typeof key !== 'string' || typeof at !== 'number' || !Number.isFinite(at)) return null
  return { key, at, title: text(title) ?? 'Reminder', body: text(body) ?? '' }
}

function text(value: unknown): string | null {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : null
}
