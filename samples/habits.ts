/*
 * Builds example habits together with a history of what was done on which day. The history is not
 * written out: a small rule per habit decides the count from the age of a day and its weekday, and
 * `log` runs that rule over a span ending today. Streaks, gaps and half-finished days therefore
 * look the same relative to today whenever the examples are made.
 */
import { addDays, weekdayOf } from '../src/shared/days.ts'
import { daysAgo, type SampleRow } from './links.ts'

const WORKDAYS = [1, 2, 3, 4, 5]
/**
 * Several rows share this one object, so changing it in place would change them together. `days`
 * and `timesPerWeek` are filled in for the other schedule kinds too, so the schedules have one
 * shape.
 */
const daily = { kind: 'daily', days: WORKDAYS, timesPerWeek: 3 }

/**
 * Returns the log of the last `days` days. `rule` returns the count for a day, from the number of days since then and
 * its weekday.
 */
function log(today: string, days: number, rule: (ago: number, weekday: number) => number | boolean) {
  const counts: Record<string, number> = {}
  // Goes from the oldest day to today, so the keys are added in date order. With `days` at 40,
  // `ago` runs from 39 down to 0.
  for (let ago = days - 1; ago >= 0; ago--) {
    const day = addDays(today, -ago)
    // Rules for habits without a target return a boolean, which becomes 1 or 0 here.
    const count = Number(rule(ago, weekdayOf(day)))
    // A day with nothing done has no key at all, rather than a zero.
    if (count > 0) counts[day] = count
  }
  return counts
}

export function sampleHabits(today: string): SampleRow[] {
  // The rules shape the streaks. "h-1" is done on days 1 to 21, a run of 21 days that ends
  // yesterday with today still open. "h-6" leaves out only yesterday within its last 24 days.
  // "h-4" gives 4 to 8 glasses and reaches its target of 8 on days 3, 8, 13 and so on.
  const rows = [
    {
      id: 'h-1',
      title: 'Walk before breakfast',
      notes: 'Ten minutes count.',
      icon: 'lucide:Sun',
      color: 'green',
      tags: ['health'],
      schedule: daily,
      created_at: daysAgo(today, 45),
      log: log(today, 40, (ago) => ago >= 1 && ago <= 21),
    },
    {
      id: 'h-2',
      title: 'Read',
      notes: 'On paper, not on the phone.',
      icon: 'lucide:BookOpen',
      color: 'violet',
      tags: ['mind', 'learning'],
      schedule: daily,
      target: 30,
      unit: 'pages',
      created_at: daysAgo(today, 90),
      log: log(today, 60, (ago) => {
        // Today and the day three days ago stay below the target of 30 pages, as partly done days.
        // These checks must come before the general formula.
        if (ago === 0) return 12
        if (ago === 3) return 18
        // Days 4, 13, 22 and so on are skipped. Others give 30 to 44 pages, so they meet the
        // target: day 1 gives 30 + 7 = 37, and day 5 gives 30 + 35 % 15 = 35.
        return ago % 9 === 4 ? 0 : 30 + ((7 * ago) % 15)
      }),
    },
    {
      id: 'h-3',
      title: 'Strength training',
      notes: 'Squats, rows, and something for the back.',
      icon: 'lucide:Dumbbell',
      color: 'red',
      tags: ['health'],
      schedule: { kind: 'weekdays', days: [1, 3, 5], timesPerWeek: 3 },
      created_at: daysAgo(today, 120),
      log: log(today, 70, (ago, weekday) => ago >= 1 && [1, 3, 5].includes(weekday)),
    },
    {
      id: 'h-4',
      title: 'Drink water',
      notes: 'One glass each time the kettle is on.',
      icon: 'lucide:CupSoda',
      color: 'blue',
      tags: ['health'],
      schedule: daily,
      target: 8,
      unit: 'glasses',
      created_at: daysAgo(today, 60),
      log: log(today, 40, (ago) => (ago === 0 ? 5 : 4 + ((3 * ago) % 5))),
    },
    {
      id: 'h-5',
      title: 'Practise Spanish',
      notes: 'Any twenty minutes: a lesson, a song, the news.',
      icon: 'lucide:MessageCircle',
      color: 'amber',
      tags: ['learning'],
      schedule: { kind: 'weekly', days: WORKDAYS, timesPerWeek: 3 },
      created_at: daysAgo(today, 100),
      log: log(today, 70, (ago, weekday) => (ago >= 21 && ago <= 27 ? [2, 4] : [1, 3, 6]).includes(weekday)),
    },
    {
      id: 'h-6',
      title: 'Sit quietly for ten minutes',
      notes: 'The chair by the window is best.',
      icon: 'lucide:Leaf',
      color: 'teal',
      tags: ['health', 'mind'],
      schedule: daily,
      created_at: daysAgo(today, 80),
      log: log(today, 60, (ago) => ago === 0 || (ago >= 2 && ago <= 23)),
    },
    {
      id: 'h-8',
      title: 'Morning pages',
      notes: 'By hand, and nobody reads them.',
      icon: 'lucide:Feather',
      color: 'pink',
      tags: ['mind'],
      schedule: { kind: 'weekdays', days: WORKDAYS, timesPerWeek: 3 },
      target: 3,
      unit: 'pages',
      created_at: daysAgo(today, 10),
      log: log(today, 10, (ago, weekday) => (ago >= 1 && WORKDAYS.includes(weekday) ? 3 : 0)),
    },
    {
      id: 'h-9',
      title: 'Call home',
      notes: 'Sunday, after lunch.',
      icon: 'lucide:Phone',
      color: 'orange',
      tags: ['people'],
      schedule: { kind: 'weekly', days: WORKDAYS, timesPerWeek: 1 },
      created_at: daysAgo(today, 70),
      log: log(today, 56, (ago, weekday) => ago >= 7 && weekday === 0),
    },
  ]
  return rows.map((row) => ({ ...row, is_sample: true }))
}
