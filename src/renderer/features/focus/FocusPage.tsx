import { Settings2, Timer } from 'lucide-react'
import { useEffect, useState } from 'react'
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { useRowsPage } from '@/components/page/useRowsPage'
import { Button } from '@/components/ui/Button'
import { IconButton } from '@/components/ui/IconButton'
import { ConfirmDialog } from '@/components/ui/layers/ConfirmDialog'
import { Skeleton } from '@/components/ui/Skeleton'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'
import type { Task } from '@/features/tasks/model'
import { useWeekStartsOn } from '@/lib/settings/AppSettingsProvider'
import { useToday } from '@/lib/useToday'
import { useCanConfigurePage } from '@/workspace/focusMode'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useTabState } from '@/workspace/tabState'
import type { Page, PageProps } from '@/workspace/types'
import { sessions } from './data'
import {
  describeSession,
  planForTask,
  sessionsOn,
  weekBuckets,
  type FocusSession,
  type SessionStart,
} from './model'
import type { SessionSeed } from './page/SessionSetupDialog'
import { TodayFocus } from './page/TodayFocus'
import { UpNext } from './page/UpNext'
import { WeekChart } from './page/WeekChart'
import { NewSessionCard } from './parts'
import { useFocusSession } from './runningSession'
import { useUnrecordedReason } from './session/useUnrecordedReason'
import { defaultPlan, useFocusSettings } from './settings'
import { useTaskPages } from './useTaskPages'

const SessionSetupDialog = lazyDialog(
  'The settings of the session',
  async () => (await import('./page/SessionSetupDialog')).SessionSetupDialog,
)

export function FocusPage({ page, space }: PageProps) {
  const { settings, update } = useFocusSettings(page.id)
  const { openPageSettings } = usePageSettingsDialog()
  const canConfigure = useCanConfigurePage()
  const running = useFocusSession()
  const unrecordedReason = useUnrecordedReason()
  const today = useToday()
  const weekStartsOn = useWeekStartsOn()
  const [plan, setPlan] = useTabState(`focus:${page.id}:plan`, defaultPlan(settings))
  const { pages, source } = useTaskPages(settings.taskPageId)

  const rows = useRowsPage<FocusSession>({ page, records: sessions, titleOf: describeSession })

  const { setCue } = running
  const { chime, volume } = settings
  useEffect(() => setCue({ chime, volume }), [setCue, chime, volume])

  const [setup, setSetup] = useState<{ open: boolean; seed: SessionSeed }>({ open: false, seed: { plan } })
  const startTask = (task: Task, { id: pageId, name: pageName }: Page) =>
    setSetup({
      open: true,
      seed: { plan: planForTask(task, plan), title: task.title, link: { pageId, pageName, task } },
    })

  /** The session to start once the user has agreed to end the running one. */
  const [pendingStart, setPendingStart] = useState<SessionStart | null>(null)
  const start = (next: SessionStart) => {
    if (running.session) setPendingStart(next)
    else running.start(page.id, next)
  }

  return (
    <>
      <RowsPageFrame
        // The page records real working hours, so it offers no example rows.
        rows={{ ...rows, data: rows.data && { ...rows.data, onFill: undefined } }}
        space={space}
        aside={
          canConfigure && (
            <IconButton
              label="Focus settings"
              title={page.locked ? 'This page is locked' : 'Focus settings'}
              disabled={page.locked}
              onClick={() => openPageSettings(page.id)}
            >
              <Settings2 />
            </IconButton>
          )
        }
      >
        {running.session && running.pageId === page.id && (
          <section
            aria-label="Running session"
            className="mb-4 flex flex-wrap items-center gap-3 rounded-card border border-active-edge bg-active-fill px-5 py-3"
          >
            <Timer className="size-5 text-primary-strong" />
            <p className="min-w-32 flex-1">
              <span className="line-clamp-2 font-medium">{describeSession(running.session)}</span>
              <span className="text-small text-soft-foreground">A session is running in the background.</span>
            </p>
            <Button variant="secondary" size="sm" onClick={() => running.setMinimized(false)}>
              Return to session
            </Button>
          </section>
        )}
        <div className="@container/page">
          <RowsBody rows={rows} skeleton={<FocusSkeleton />}>
            <div className={gridStyles}>
              <NewSessionCard
                plan={plan}
                onChange={(change) => setPlan((now) => ({ ...now, ...change }))}
                onStart={() => start({ plan })}
                onDetailed={() => setSetup({ open: true, seed: { plan } })}
                disabled={page.locked}
              />
              <TodayFocus sessions={sessionsOn(rows.all, today)} />
              <div className="flex min-w-0 flex-col gap-4 @4xl/page:col-span-2">
                <UpNext
                  pages={pages}
                  source={source}
                  onPickSource={(taskPageId) => update({ taskPageId })}
                  onStart={startTask}
                />
                <WeekChart buckets={weekBuckets(rows.all, today, weekStartsOn)} />
              </div>
            </div>
          </RowsBody>
        </div>
      </RowsPageFrame>
      <SessionSetupDialog
        {...setup}
        onOpenChange={(open) => setSetup((now) => ({ ...now, open }))}
        onStart={start}
      />
      <ConfirmDialog
        open={pendingStart !== null}
        onOpenChange={() => setPendingStart(null)}
        title="Start a new session?"
        description={`A session is already running. ${unrecordedReason ? `${unrecordedReason} Starting this one ends it.` : 'Starting this one ends it — the time it already ran is still credited.'}`}
        confirmLabel="Start anyway"
        destructive={false}
        onConfirm={() => pendingStart && running.start(page.id, pendingStart)}
      />
    </>
  )
}

const gridStyles = 'grid gap-4 @4xl/page:grid-cols-[22rem_minmax(0,1fr)]'

const FocusSkeleton = () => (
  <div className={gridStyles}>
    <Skeleton className="h-78 rounded-card" />
    <Skeleton className="h-78 rounded-card" />
    <Skeleton className="h-44 rounded-card @4xl/page:col-span-2" />
  </div>
)
