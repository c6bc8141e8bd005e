/*
 * Lists a page's reading goals in its settings, where they can be added, edited and deleted. It
 * loads the books itself, by page id, and measures each goal against them on every render. Goals
 * are read from the stored settings, and each edit goes back through a single helper that changes
 * only the goals. The form and its popover are shared with the goals block on the page, while the
 * rows here are simpler and have no progress bar.
 */
import { Plus } from 'lucide-react'
import type { PageSectionProps } from '@/components/page/settings/settingsSection'
import { Button } from '@/components/ui/Button'
import { Section } from '@/components/ui/settings/settingsForm'
import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import { useToday } from '@/lib/useToday'
import { useRows } from '@/workspace/records/hooks'
import { books } from '../data'
import { useBookshelfSettings, type ReadingGoal } from '../settings'
import { GoalPopover } from './ReadingGoals'
import { describeGoal, measureGoal } from './measureGoal'

export function ReadingGoalsSection({ page }: PageSectionProps) {
  const { settings, update } = useBookshelfSettings(page.id)
  // The books in this call are the imported record definition, not a list. Until rows arrive the
  // list is empty, so every goal counts from zero.
  const { data: rows = [] } = useRows(books, page.id)
  // Read once here and not inside the loop, where a hook must not be called, since the number of
  // goals can change.
  const today = useToday()
  // Turns a change of the goals into a change of the whole settings. It starts from the settings
  // current at the time of the update, not from those of the last render, so two quick changes do
  // not overwrite each other. All other settings are copied unchanged.
  const change = (next: (goals: readonly ReadingGoal[]) => ReadingGoal[]) =>
    update((now) => ({ ...now, readingGoals: next(now.readingGoals) }))
  return (
    <Section description="Targets counted off this shelf — finish a book and they move.">
      {settings.readingGoals.length === 0 && (
        <p className="pt-2 text-small text-muted-foreground">
          None yet. “Twelve books this year” or “Twenty minutes a day” are the two shapes most people want.
        </p>
      )}
      <ul className="-mx-2 empty:hidden">
        {settings.readingGoals.map((goal) => {
          // Gives the count and the target that both the text and the colour of the figure use, so
          // they agree.
          const measure = measureGoal(goal, rows, today)
          return (
            <li key={goal.id}>
              <GoalPopover
                goal={goal}
                onSave={(next) => change((goals) => goals.map((each) => (each.id === goal.id ? next : each)))}
                onDelete={() => change((goals) => goals.filter(({ id }) => id !== goal.id))}
              >
                <button
                  type="button"
                  className="flex w-full items-center gap-3 rounded-control px-2 py-2 text-left focus-ring transition-colors hover:bg-fill-2 data-[state=open]:bg-fill-2"
                >
                  <span className="min-w-0 flex-1">
                    <span className="line-clamp-2 font-medium">{goal.label || 'Untitled goal'}</span>
                    <span className="block truncate text-label text-muted-foreground tabular-nums">
                      {describeGoal(goal, measure)}
                    </span>
                  </span>
                  <span
                    className={cx(
                      'font-display text-small tabular-nums',
                      measure.done >= measure.target
                        ? 'font-medium text-success-text'
                        : 'text-muted-foreground',
                    )}
                  >
                    {asPercent(measure.fraction)}%
                  </span>
                </button>
              </GoalPopover>
            </li>
          )
        })}
      </ul>
      <GoalPopover onSave={(goal) => change((goals) => [...goals, goal])}>
        <Button variant="secondary" size="sm" className="mt-3 self-start">
          <Plus />
          Add a reading goal
        </Button>
      </GoalPopover>
      <p className="mt-3 text-label text-muted-foreground">
        Reading goals are part of this page’s settings, not its books — so they are not in the export and the
        page’s undo does not cover them.
      </p>
    </Section>
  )
}
