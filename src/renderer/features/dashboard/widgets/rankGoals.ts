import { isBehind, isDone, progressOf, type Goal } from '@/features/goals/model'

/** Sorts goals that are behind first and done ones last. Within a group the target date decides, then the progress. */
export function rankGoals(goals: readonly Goal[], today: string): Goal[] {
  return goals
    .map((goal) => ({
      goal,
      group: (isDone(goal) ? 2 : 0) + (isBehind(goal, today) ? 0 : 1),
      // Sorts after every date.
      day: goal.targetDate ?? '~',
      progress: progressOf(goal) ?? 0,
    }))
    .sort((a, b) => {
      if (a.group !== b.group) return a.group - b.group
      if (a.day !== b.day) return a.day < b.day ? -1 : 1
      return b.progress - a.progress
    })
    .map(({ goal }) => goal)
}
