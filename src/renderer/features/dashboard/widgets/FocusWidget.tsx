/*
 * Shows today's focus time in a ring, beside either a form to start a session or a way back to the
 * one that is running. The ring reads the stored sessions of the page, while the running session
 * comes from a hook of its own. Starting hands the plan kept here to that hook, after which the
 * form gives way to the button.
 */
import { Timer } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import { ProgressRing } from '@/components/ui/ProgressRing'
import { sessions } from '@/features/focus/data'
import { formatMinutes, sessionsOn, totalBreak, totalFocus, type FocusSession } from '@/features/focus/model'
import { NewSessionCard } from '@/features/focus/parts'
import { useFocusSession } from '@/features/focus/runningSession'
import { defaultPlan, useFocusSettings } from '@/features/focus/settings'
import { counted } from '@/lib/counted'
import { useToday } from '@/lib/useToday'
import { useRows } from '@/workspace/records/hooks'
import { useTabState } from '@/workspace/tabState'
import { WidgetCard } from '../card/WidgetCard'
import type { WidgetProps } from '../card/widgetProps'
import { WidgetScroller } from '../card/WidgetScroller'

/**
 * A locked page disables the form for a new session. The button back to a running session stays
 * enabled, since it only undoes the minimizing.
 */
export function FocusWidget(props: WidgetProps) {
  const { page } = props
  const query = useRows(sessions, page.id)
  const { settings } = useFocusSettings(page.id)
  // The session is not compared with `page.id`, so whichever one this hook reports takes the place
  // of the form.
  const running = useFocusSession()
  // The key contains the page id, so each page has a plan of its own, with the defaults from its
  // settings as the initial value. The form reports partial changes, which are merged into the
  // latest plan by an updater function, so that two quick changes do not overwrite each other.
  const [plan, setPlan] = useTabState(`dashboard:focus:${page.id}:plan`, defaultPlan(settings))
  // `useToday` is a hook even as an argument, so this line must stay where it runs on every
  // render.
  const ofToday = sessionsOn(query.data ?? [], useToday())

  return (
    <WidgetCard
      {...props}
      rows={query}
      summary={ofToday.length > 0 ? `${ofToday.length} today` : null}
      locked={page.locked}
    >
      <WidgetScroller className="@container">
        <div className="flex min-h-full flex-col items-center justify-center gap-3 @[19rem]:flex-row @sm:gap-5">
          <TodayRing sessions={ofToday} />
          {running.session ? (
            <div className="flex flex-1 flex-col items-center gap-3 text-center">
              <p className="text-soft-foreground">A session is running.</p>
              <Button variant="secondary" size="sm" onClick={() => running.setMinimized(false)}>
                <Timer />
                Back to session
              </Button>
            </div>
          ) : (
            <NewSessionCard
              quiet
              heading=""
              plan={plan}
              onChange={(change) => setPlan((now) => ({ ...now, ...change }))}
              onStart={() => running.start(page.id, { plan })}
              disabled={page.locked}
              className="w-full min-w-0 border-0 bg-transparent p-0 shadow-none @[19rem]:flex-1"
            />
          )}
        </div>
      </WidgetScroller>
    </WidgetCard>
  )
}

/** The focus time of today, as a share of all time logged today. */
function TodayRing({ sessions }: { sessions: readonly FocusSession[] }) {
  const focus = totalFocus(sessions)
  const pause = totalBreak(sessions)
  // The whole of the ring is focus plus breaks: 50 minutes of focus and 10 of breaks fill 50 / 60,
  // about 83 percent. If nothing is logged, the fraction is set to 0, because 0 / 0 would give
  // NaN.
  const logged = focus + pause
  // The text below the ring goes by the number of sessions and the ring by the logged time, so
  // sessions without any time are still counted in the text.
  const count = sessions.length
  return (
    <div className="flex shrink-0 items-center gap-3 text-center @[19rem]:w-31 @[19rem]:flex-col">
      <ProgressRing
        fraction={logged > 0 ? focus / logged : 0}
        size={124}
        thickness={9}
        label={
          logged > 0
            ? `${formatMinutes(focus)} of focus today, out of ${formatMinutes(logged)} logged`
            : 'No time logged today'
        }
      >
        <span className="block font-display text-dialog tabular-nums">{formatMinutes(focus)}</span>
        <span className="flex items-center justify-center gap-1 text-label text-muted-foreground">
          <Timer className="size-3.5" />
          focused
        </span>
      </ProgressRing>
      <p className="text-small text-balance text-muted-foreground">
        {count === 0
          ? 'Nothing logged yet today.'
          : `${counted(count, 'session')}, ${formatMinutes(pause)} on breaks.`}
      </p>
    </div>
  )
}
