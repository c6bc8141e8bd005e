/*
 * Sums the logged minutes of the sessions it is given and shows them as a table beside a progress
 * ring. It neither filters by day nor sorts, so the caller must pass today's sessions in the order
 * wanted, as sessionsOn in the model returns them. The ring shows focus as a share of focus plus
 * breaks, not progress towards a goal.
 */
import { Link2, Timer } from 'lucide-react'
import { ProgressRing } from '@/components/ui/ProgressRing'
import { asPercent } from '@/lib/percent'
import {
  describeSession,
  formatMinutes,
  formatStart,
  totalBreak,
  totalFocus,
  type FocusSession,
} from '../model'
import { Card } from './Card'

/**
 * Shared by the header and the rows, which are separate grids: only the same fixed 3rem columns
 * keep the numbers under their headings. The minimum of 0 lets long titles shrink instead of
 * pushing the numbers out.
 */
const COLUMNS = 'grid grid-cols-[minmax(0,1fr)_3rem_3rem] items-center'

/** Today's sessions in their order, and how much of their time was focus. */
export function TodayFocus({ sessions }: { sessions: readonly FocusSession[] }) {
  const focus = totalFocus(sessions)
  const logged = focus + totalBreak(sessions)
  // With 50 minutes of focus and 10 of breaks, 50 / 60 fills about 0.83 of the ring. The check
  // avoids 0 / 0, which would be NaN when there are no sessions or none has logged a minute.
  const fraction = logged > 0 ? focus / logged : 0
  const ring =
    logged > 0
      ? `${formatMinutes(focus)} of focus today, ${asPercent(fraction)} per cent of ${formatMinutes(logged)} logged`
      : 'No time logged today'
  return (
    <Card title="Today’s focus">
      <div className="flex flex-1 flex-wrap items-center gap-x-8 gap-y-5 @md:flex-nowrap">
        {sessions.length === 0 ? (
          <p className="flex-1 text-muted-foreground">
            Nothing logged yet today. Sessions appear here as you finish them.
          </p>
        ) : (
          <div
            role="table"
            aria-label="Today’s sessions"
            className="min-w-0 flex-1 self-start @max-md:basis-full"
          >
            <div
              role="row"
              className={`${COLUMNS} h-9 border-b border-border text-label font-medium text-muted-foreground`}
            >
              <span role="columnheader">Session</span>
              <span role="columnheader" className="text-right">
                Focus
              </span>
              <span role="columnheader" className="text-right">
                Break
              </span>
            </div>
            <div role="rowgroup" data-lenis-prevent tabIndex={0} className="max-h-52 overflow-y-auto">
              {sessions.map((session) => (
                <SessionRow key={session.id} session={session} />
              ))}
            </div>
          </div>
        )}
        <ProgressRing fraction={fraction} size={148} thickness={8} label={ring} className="mx-auto @md:mr-3">
          <span className="block font-display text-page">{formatMinutes(focus)}</span>
          <span className="mt-0.5 flex items-center justify-center gap-1 text-label text-muted-foreground">
            <Timer className="size-3.5" />
            focused
          </span>
        </ProgressRing>
      </div>
    </Card>
  )
}

/**
 * Displays stored values without recalculating them: the two numbers are plain minutes, unlike the
 * formatted total in the ring. The link icon depends on the task id alone, so it does not show
 * that the task still exists. An unreadable start leaves the time blank.
 */
function SessionRow({ session }: { session: FocusSession }) {
  return (
    <div role="row" className={`${COLUMNS} min-h-10.5 border-border not-first:border-t`}>
      <span role="cell" className="flex min-w-0 items-center gap-2">
        <span className="line-clamp-2 leading-4.5 font-medium">{describeSession(session)}</span>
        {session.taskId && (
          <Link2
            role="img"
            aria-label="Linked to a task"
            className="size-3.5 shrink-0 text-muted-foreground"
          />
        )}
        {!session.completed && (
          <span className="shrink-0 rounded-pill bg-fill-3 px-2 py-px text-tiny text-soft-foreground">
            ended early
          </span>
        )}
        <span className="shrink-0 text-label text-muted-foreground tabular-nums">
          {formatStart(session.startedAt)}
        </span>
      </span>
      <span role="cell" className="text-right font-display font-semibold tabular-nums">
        {session.focusMinutesLogged}
      </span>
      <span role="cell" className="text-right font-display text-muted-foreground tabular-nums">
        {session.breakMinutesLogged}
      </span>
    </div>
  )
}
