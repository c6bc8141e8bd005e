/*
 * Lists the tasks flagged as needing focus on one Tasks page and lets the user tick them or start
 * a session for one. The parent chooses the page through source and receives page picks and
 * session starts through callbacks. UpNext draws the card and its page menu, Shortlist loads and
 * orders the rows, and TaskRow displays one of them. Ticking writes straight to the task records,
 * while the displayed order is held until the user leaves the list.
 */
import { ArrowUpRight, ChevronDown, Play, Search } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { ActionsMenu } from '@/components/ui/layers/menu'
import { Pill } from '@/components/ui/Pill'
import { Skeleton } from '@/components/ui/Skeleton'
import { tasks } from '@/features/tasks/data'
import { isDone, isOverdue, priorityMeta, titleOf, toggledDone, type Task } from '@/features/tasks/model'
import { LoadFailed } from '@/components/page/states'
import { useFrozenOrder } from '@/components/page/rows/useFrozenOrder'
import { cx } from '@/lib/cx'
import { placedName, type PlacedPage } from '@/workspace/placedPages'
import { formatDayDate } from '@/lib/dates'
import { useToday } from '@/lib/useToday'
import { FocusIcon } from '@/workspace/pageGlyphs'
import { useRowIds, useRows } from '@/workspace/records/hooks'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { formatMinutes } from '../model'
import { Card } from './Card'

interface UpNextProps {
  pages: readonly PlacedPage[]
  /**
   * Undefined when there is no page to draw from: the card then shows a note, and the page menu
   * and the Tasks button are left out.
   */
  source: PlacedPage | undefined
  onPickSource: (pageId: string) => void
  onStart: (task: Task, source: PlacedPage) => void
}

/** The tasks of one page that are flagged as needing focus. */
export function UpNext({ pages, source, onPickSource, onStart }: UpNextProps) {
  const { openPage } = useTabs()
  const openSource = () => source && openPage(source.id, { newTab: true })
  return (
    <Card
      title="Up next"
      className="px-0 pb-0 *:first:px-5"
      aside={
        source && (
          <div className="-my-1.5 flex min-w-0 items-center gap-2">
            {pages.length > 1 && (
              <ActionsMenu
                align="end"
                items={pages.map((page) => ({
                  id: page.id,
                  label: placedName(page),
                  // Only reports the choice. The list changes once the parent passes the new page
                  // as source; Shortlist is keyed by the page id, so it is then mounted afresh and
                  // no frozen order carries over from the previous page.
                  onSelect: () => onPickSource(page.id),
                }))}
              >
                <Button variant="ghost" size="sm" className="min-w-0 shrink gap-1.5 px-2 font-normal">
                  <span className="truncate">
                    <span className="text-muted-foreground">{`${source.spaceName} / `}</span>
                    <span className="text-foreground">{source.name}</span>
                  </span>
                  <ChevronDown className="size-3.5!" />
                </Button>
              </ActionsMenu>
            )}
            <Button
              variant="soft"
              size="sm"
              title={`Open ${placedName(source)} in a new tab`}
              onClick={openSource}
              className="gap-1.5"
            >
              Tasks
              <ArrowUpRight className="size-3.5!" />
            </Button>
          </div>
        )
      }
    >
      {source ? (
        <Shortlist key={source.id} source={source} onOpen={openSource} onStart={onStart} />
      ) : (
        <Note>
          There are no Tasks pages yet. Focus draws its shortlist from one, so add a Tasks page and flag
          something as needing focus.
        </Note>
      )}
    </Card>
  )
}

const Note = ({ children }: { children: string }) => (
  <p className="border-t border-border px-5 py-4 text-muted-foreground">{children}</p>
)

interface ShortlistProps {
  source: PlacedPage
  onOpen: () => void
  onStart: UpNextProps['onStart']
}

function Shortlist({ source, onOpen, onStart }: ShortlistProps) {
  // The rows and the ids come from the same page of the task records. The ids supply the React
  // keys below and are also handed to the frozen order, so both must be read for the same source.
  const { data, isError, refetch } = useRows(tasks, source.id)
  const ids = useRowIds(tasks, source.id)
  const { freeze, thaw, inPlace } = useFrozenOrder<Task>(ids)
  const today = useToday()

  // Missing data is checked before the error, so a failed reload does not replace rows that are
  // already there. Only when there are none does the error with its retry appear; otherwise
  // placeholders stand in while loading.
  if (!data) {
    if (isError)
      return <LoadFailed onRetry={refetch}>{`Could not load tasks from ${source.name}.`}</LoadFailed>
    return [1, 2, 3].map((row) => (
      <div key={row} className="border-t border-border px-5 py-3">
        <Skeleton className="h-4.5" />
      </div>
    ))
  }
  // The flag alone decides, so finished tasks stay in the list as long as they are flagged. The
  // empty state therefore means that nothing is flagged, not that everything is done.
  const flagged = data.filter(({ needsFocus }) => needsFocus)
  if (flagged.length === 0) {
    return (
      <div className="flex flex-col items-center border-t border-border px-5 py-7 text-center">
        <Search className="mb-2 size-5 text-muted-foreground" />
        <p className="text-soft-foreground">
          Nothing on <strong className="font-semibold text-foreground">{source.name}</strong> is flagged as
          needing focus.
        </p>
        <Button variant="link" size="sm" onClick={onOpen}>
          {`Flag a task on ${source.name}`}
        </Button>
      </div>
    )
  }
  // Open tasks come first, then done ones, each group in the order of the data: A done, B open, C
  // done becomes B, A, C. This is passed through inPlace, so that a freeze can hold an earlier
  // order.
  const shown = inPlace([...flagged.filter((task) => !isDone(task)), ...flagged.filter(isDone)])
  const toggle = (task: Task) => {
    // A ticked task keeps its place under the pointer.
    freeze(shown)
    // Comes after the freeze, since the change moves the task to the other group and would make
    // its row jump.
    tasks.page(source.id).update.mutate({ id: task.id, patch: toggledDone(task) })
  }
  // The order is released when the pointer leaves the list or focus moves out of it. Focus passing
  // from one row's button to another's stays inside and keeps it. If focus goes nowhere,
  // relatedTarget is null, contains returns false, and the order is released too.
  return (
    <ul
      className="overflow-hidden rounded-b-card"
      onPointerLeave={() => thaw()}
      onBlur={({ currentTarget, relatedTarget }) => !currentTarget.contains(relatedTarget) && thaw()}
    >
      {shown.map((task) => (
        <TaskRow
          key={ids.key(task.id)}
          task={task}
          overdue={isOverdue(task, today)}
          locked={source.locked && `${source.name} is locked.`}
          onStart={() => onStart(task, source)}
          onToggle={() => toggle(task)}
        />
      ))}
    </ul>
  )
}

interface TaskRowProps {
  task: Task
  overdue: boolean
  /** Why the task cannot be ticked; false if it can. */
  locked: string | false
  /**
   * Stays available when the page is locked, because the lock disables only the checkbox.
   */
  onStart: () => void
  onToggle: () => void
}

function TaskRow({ task, overdue, locked, onStart, onToggle }: TaskRowProps) {
  const { title, effortMinutes, actualMinutes, dueDate } = task
  const done = isDone(task)
  // Used in the labels for assistive technology and the tooltip, where it has to fit into a
  // sentence. The visible text comes from titleOf instead and is set in italics when the title is
  // blank.
  const name = title.trim() || 'this task'
  const start = `Start a focus session for ${name}`
  const priority = priorityMeta(task.priority)
  // Time appears once some is logged or estimated: 30 logged of 90 reads "30m / 1h 30m". With an
  // estimate of null or 0 only the logged part remains, and with neither the whole element is left
  // out.
  return (
    <li className="group flex min-h-10.75 items-center gap-3 border-t border-border pr-5 pl-3.5 hover:bg-fill-1">
      <button
        type="button"
        aria-label={start}
        title={start}
        onClick={onStart}
        className="grid size-7 shrink-0 place-items-center rounded-control text-soft-foreground focus-ring group-hover:bg-fill-2 group-hover:text-primary-strong hover:bg-fill-3"
      >
        <FocusIcon className="size-4 group-hover:hidden" />
        <Play className="hidden size-4 fill-current group-hover:block" />
      </button>
      <Checkbox
        checked={done}
        disabled={locked !== false}
        title={locked || undefined}
        onCheckedChange={onToggle}
        aria-label={`Mark ${name} done`}
      />
      <span
        className={cx(
          'line-clamp-2 min-w-0 flex-1 leading-4.5 font-medium',
          done && 'font-normal text-muted-foreground line-through decoration-faint',
          !title.trim() && 'font-normal text-muted-foreground italic',
        )}
      >
        {titleOf(task)}
      </span>
      {(actualMinutes > 0 || (effortMinutes ?? 0) > 0) && (
        <span className="shrink-0 text-small text-soft-foreground tabular-nums max-sm:hidden">
          {formatMinutes(actualMinutes)}
          {effortMinutes ? ` / ${formatMinutes(effortMinutes)}` : ''}
        </span>
      )}
      <span className="flex w-18 shrink-0 max-sm:w-auto">
        <Pill color={priority.color}>{priority.label}</Pill>
      </span>
      <span
        className={cx(
          'w-24 shrink-0 text-right text-small tabular-nums max-md:hidden',
          overdue ? 'text-danger-text' : 'text-muted-foreground',
        )}
      >
        {formatDayDate(dueDate)}
      </span>
    </li>
  )
}
