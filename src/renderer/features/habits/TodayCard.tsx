/*
 * Shows how much of today's habits is done, as a ring with a count and a message, plus a line for
 * a run of complete days. It computes no score itself: the numbers arrive as props.
 */
import { Flame } from 'lucide-react'
import { ProgressRing } from '@/components/ui/ProgressRing'
import { counted } from '@/lib/counted'
import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import { dayMessage, type Score } from './model'

interface TodayCardProps {
  /**
   * Supplies the ring, the count and the message, so the three agree.
   */
  score: Score
  /** Days in a row on which everything was logged. */
  run: number
}

/**
 * The line about the run is left out at 0, so a broken run is not pointed out.
 */
export function TodayCard({ score, run }: TodayCardProps) {
  // With nothing due, done and due are both 0 and would compare as equal; the extra check on due
  // keeps 0/0 from being highlighted as a finished day.
  const { done, due, fraction } = score
  return (
    <section className="mb-3.5 flex items-center gap-5 rounded-card border border-border bg-card px-5 py-3.5 shadow-card">
      <ProgressRing
        fraction={fraction}
        label={`${done} of ${due} habits logged today, ${asPercent(fraction)} per cent`}
      >
        <span
          className={cx(
            'font-display text-dialog tabular-nums',
            due > 0 && done === due && 'text-primary-strong',
          )}
        >
          {done}/{due}
        </span>
      </ProgressRing>
      <div className="min-w-0">
        <h2 className="font-display text-section">Today</h2>
        <p className="text-soft-foreground">{dayMessage(score)}</p>
        {run > 0 && (
          <p className="mt-1 flex items-center gap-2 text-small text-muted-foreground">
            <Flame className="size-3.5 shrink-0 text-primary-strong" />
            {counted(run, 'day')} with everything logged
          </p>
        )}
      </div>
    </section>
  )
}
