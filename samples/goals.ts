/*
 * Builds example goals in different states, with dates counted from today so that target dates and
 * ages stay plausible. Steps are written as plain titles plus a number of finished ones, and a
 * helper expands them into records. Row ids are assigned at the end from the position in the list,
 * and the example notes and tasks refer to goals by those ids.
 */
import { addDays } from '../src/shared/days.ts'
import { daysAgo, type SampleRow } from './links.ts'

/**
 * The id comes from the title alone: "Run 3 km without a break" gives "st-run-3-km-without".
 * Within one goal, titles must therefore differ in the first 16 characters of this form, or two
 * steps share an id.
 */
const stepId = (title: string) =>
  `st-${title
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, 16)}`

/**
 * The first `done` titles are finished, so steps can only be completed in list order here. A step
 * without a weight gets null. For the portfolio, the finished steps carry 0.1 + 0.2 = 0.3 of a
 * total weight of 1.
 */
const steps = (done: number, titles: readonly string[], weights: readonly number[] = []) =>
  titles.map((title, index) => ({
    id: stepId(title),
    title,
    done: index < done,
    weight: weights[index] ?? null,
  }))

export function sampleGoals(today: string): SampleRow[] {
  const rows = [
    {
      title: 'Run a 10K',
      notes: 'The one along the river, with Priya.',
      status: 'in_progress',
      tags: ['health'],
      color: 'green',
      diagram: 'roadmap',
      target_date: addDays(today, 70),
      steps: steps(2, [
        'Buy proper shoes',
        'Run 3 km without a break',
        'Run 5 km',
        'Run 8 km',
        'Sign up for the race',
      ]),
      created_at: daysAgo(today, 40),
    },
    {
      title: 'Put three months of rent aside',
      notes: 'So that a broken boiler is only a broken boiler.',
      status: 'in_progress',
      tags: ['money'],
      color: 'teal',
      target_date: addDays(today, 150),
      progress_fraction: 0.4,
      steps: steps(2, ['Open a savings account', 'Set up a monthly transfer', 'Reach the full amount']),
      created_at: daysAgo(today, 55),
    },
    {
      title: 'Cook something new every month',
      notes: 'Nothing with more than ten ingredients.',
      status: 'in_progress',
      tags: ['learning', 'home'],
      diagram: 'none',
      created_at: daysAgo(today, 20),
    },
    {
      title: 'Put my portfolio online',
      notes: 'Six projects, told well.',
      status: 'in_progress',
      tags: ['career', 'creative'],
      color: 'violet',
      diagram: 'tree',
      target_date: addDays(today, 60),
      steps: steps(
        2,
        ['Choose six projects', 'Sketch the pages', 'Write the texts', 'Build and publish it'],
        [0.1, 0.2, 0.5, 0.2],
      ),
      created_at: daysAgo(today, 45),
    },
    {
      title: 'Finish the first-aid course',
      notes: 'The certificate is good for two years.',
      status: 'done',
      tags: ['learning', 'health'],
      target_date: addDays(today, -14),
      steps: steps(3, ['Sign up', 'Do the online lessons', 'Pass the practical day']),
      created_at: daysAgo(today, 90),
      completed_at: daysAgo(today, 14),
    },
    {
      title: 'Hold a conversation in Spanish',
      notes: 'Half an hour, without switching to English.',
      status: 'in_progress',
      tags: ['learning'],
      color: 'amber',
      diagram: 'roadmap',
      target_date: addDays(today, 120),
      steps: steps(2, [
        'Finish the beginner course',
        'Learn 500 words',
        'Watch a film without subtitles',
        'Have dinner with Lucía’s family',
      ]),
      created_at: daysAgo(today, 120),
    },
  ]
  // Order matters: the fourth row becomes "g-4", which the portfolio note links to, and the sixth
  // "g-6", which the Spanish task links to. Add new goals at the end to keep both links right.
  return rows.map((row, index) => ({ ...row, id: `g-${index + 1}`, is_sample: true }))
}
