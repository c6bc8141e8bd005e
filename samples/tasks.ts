/*
 * Builds example to-dos that cover different states, priorities and due dates, with the dates
 * counted from today. Subtasks are written as titles plus a number of finished ones. One task
 * points to a goal through `links`, and in turn the example events and focus sessions point to the
 * first task. Those references rely on ids that are assigned from the list position in the last
 * step.
 */
import { addDays } from '../src/shared/days.ts'
import { daysAgo, type Links, type SampleRow } from './links.ts'

/**
 * The first `done` titles are ticked. The id keeps the first 12 characters of the title as they
 * are, so "Make an outline" gives "s-Make an outl". Titles within one task must differ in that
 * part.
 */
const subtasks = (done: number, ...titles: string[]) =>
  titles.map((title, index) => ({ id: `s-${title.slice(0, 12)}`, title, done: index < done }))

export function sampleTasks(today: string, links: Links): SampleRow[] {
  // The essay is due in two days, so its reminder comes at 09:00 on the day before.
  const tomorrow = addDays(today, 1)
  // "g-6" is the sixth example goal, the conversation in Spanish. If it does not exist, the task
  // "Practise Spanish" gets null as its goal.
  const goal = links('goals', 'g-6')
  // Fields that do not apply are left out: "Practise Spanish" has no due date, and only the
  // finished task has `completed_at`. "Water the plants" passes 1 as the minute, because "Practise
  // Spanish" was created on the same day at 07:00 and the two times should differ.
  const rows = [
    {
      title: 'Essay on city trees',
      notes: 'About 1,500 words. The middle part still needs two sources.',
      status: 'in_progress',
      priority: 'high',
      tags: ['learning', 'deep-work'],
      due_date: addDays(today, 2),
      effort_minutes: 180,
      actual_minutes: 60,
      needs_focus: true,
      subtasks: subtasks(1, 'Make an outline', 'Write the first draft', 'Check the sources'),
      reminders: [`${tomorrow}T09:00`],
      created_at: daysAgo(today, 4),
    },
    {
      title: 'Pay the power bill',
      notes: 'The customer number is on the last letter.',
      status: 'todo',
      priority: 'high',
      tags: ['money', 'home'],
      due_date: addDays(today, 4),
      effort_minutes: 10,
      reminders: [`${addDays(today, 4)}T09:00`],
      recurrence: { every: 'month', interval: 1, day: 14 },
      created_at: daysAgo(today, 6),
    },
    {
      title: 'Clear the cupboard',
      notes: 'Whatever nobody wore last winter can go.',
      status: 'todo',
      priority: 'medium',
      tags: ['home'],
      due_date: addDays(today, 6),
      effort_minutes: 60,
      subtasks: subtasks(0, 'Sort the coats', 'Take two bags to the charity shop', 'Put up more hooks'),
      created_at: daysAgo(today, 2),
    },
    {
      title: 'Make the photo book',
      notes: 'A present for Mum and Dad. Forty pages at most.',
      status: 'in_progress',
      priority: 'low',
      tags: ['people'],
      due_date: addDays(today, 9),
      effort_minutes: 90,
      actual_minutes: 20,
      progress_fraction: 0.25,
      created_at: daysAgo(today, 3),
    },
    {
      title: 'Practise Spanish',
      notes: 'Ask Lucía whether her cousin still wants to trade lessons.',
      status: 'todo',
      priority: 'low',
      tags: ['learning', 'people'],
      effort_minutes: 30,
      goal: goal?.rowId ?? null,
      created_at: daysAgo(today, 1),
    },
    {
      title: 'Book the dentist',
      notes: 'An afternoon is best.',
      status: 'done',
      priority: 'medium',
      tags: ['health', 'errand'],
      due_date: addDays(today, -2),
      effort_minutes: 15,
      actual_minutes: 15,
      subtasks: subtasks(2, 'Find the insurance card', 'Call the practice'),
      created_at: daysAgo(today, 10),
      completed_at: daysAgo(today, 1),
    },
    {
      title: 'Prepare the review',
      notes: 'Ten slides, and one page of numbers to hand out.',
      status: 'in_progress',
      priority: 'high',
      tags: ['work', 'deep-work'],
      due_date: addDays(today, 3),
      effort_minutes: 90,
      actual_minutes: 45,
      needs_focus: true,
      subtasks: subtasks(1, 'Collect the numbers', 'Make the slides'),
      created_at: daysAgo(today, 5),
    },
    {
      title: 'Water the plants',
      notes: 'The fern on the landing, too.',
      status: 'todo',
      priority: 'low',
      tags: ['home'],
      due_date: today,
      effort_minutes: 5,
      created_at: daysAgo(today, 1, 1),
    },
  ]
  // The essay has to stay first: as "t-1" it is what the event "Time for the essay" and the focus
  // session "f-today-1" link to. Inserting a row above it would make them point to another task.
  return rows.map((row, index) => ({ ...row, id: `t-${index + 1}`, is_sample: true }))
}
