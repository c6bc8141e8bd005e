/*
 * Shows what an event is linked to, or a picker if it has no link. The event itself holds the
 * link, and each change goes to the parent through `onChange` as a complete set of link fields. A
 * linked row is looked up in two steps, first its page and then the row on that page, and either
 * may be gone. The row can be opened in a new tab or unlinked.
 */
import { ArrowUpRight, Link2, Unlink } from 'lucide-react'
import { useState } from 'react'
import { PanelField } from '@/components/page/panel/panelFields'
import { IconButton } from '@/components/ui/IconButton'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { goals } from '@/features/goals/data'
import type { Goal } from '@/features/goals/model'
import { GOAL_KINDS, TASK_KINDS, type LinkKind } from '@/features/links/kinds'
import { useLinkedRow } from '@/features/links/linkedRow'
import { TargetPicker } from '@/features/links/TargetPicker'
import { tasks } from '@/features/tasks/data'
import type { Task } from '@/features/tasks/model'
import { cx } from '@/lib/cx'
import { useRows } from '@/workspace/records/hooks'
import type { Records } from '@/workspace/records/records'
import { stageReveal } from '@/workspace/revealBus'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { CalendarEvent } from '../model'

/**
 * The three fields belong together: an id is looked up on the page `linkPageId`, so it can't be
 * followed without it.
 */
export type EventLink = Pick<CalendarEvent, 'taskId' | 'goalId' | 'linkPageId'>

/**
 * Also the base of each new link, so that a task id and a goal id are never set together by this
 * field.
 */
const NO_LINK: EventLink = { taskId: null, goalId: null, linkPageId: null }

const KINDS = { ...TASK_KINDS, ...GOAL_KINDS }

interface EventLinkFieldProps {
  event: CalendarEvent
  onChange: (link: EventLink) => void
}

/** The task or goal that an event is linked to. */
export function EventLinkField({ event, onChange }: EventLinkFieldProps) {
  const [open, setOpen] = useState(false)
  const { taskId, goalId, linkPageId } = event
  // A task wins if both ids are set. The kind and the records below are chosen by `taskId` too, so
  // they fit this id.
  const rowId = taskId ?? goalId
  return (
    <PanelField label="Linked to" icon={Link2}>
      {rowId ? (
        <LinkedRow
          kind={KINDS[taskId ? 'task' : 'goal']}
          records={taskId ? tasks : goals}
          pageId={linkPageId ?? ''}
          rowId={rowId}
          onClear={() => onChange(NO_LINK)}
        />
      ) : (
        <Popover open={open} onOpenChange={setOpen}>
          <PopoverTrigger className="flex h-8 w-full items-center justify-center gap-2 rounded-control border border-dashed border-border-strong text-small text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground data-[state=open]:bg-fill-3">
            <Link2 className="size-3.5" />
            Link a task or a goal
          </PopoverTrigger>
          <PopoverContent className="w-72 p-2">
            <TargetPicker<Task | Goal>
              kinds={KINDS}
              onPick={({ kind, pageId, row }) => {
                // Picking the task "t5" on the page "p2" gives { taskId: "t5", goalId: null,
                // linkPageId: "p2" }. A pick without a row changes nothing and just closes the
                // popover.
                if (row)
                  onChange({
                    ...NO_LINK,
                    [kind === 'task' ? 'taskId' : 'goalId']: row.id,
                    linkPageId: pageId,
                  })
                setOpen(false)
              }}
            />
          </PopoverContent>
        </Popover>
      )}
    </PanelField>
  )
}

interface LinkedRowProps {
  kind: Pick<LinkKind, 'noun' | 'icon'>
  records: Records<Task> | Records<Goal>
  pageId: string
  rowId: string
  onClear: () => void
}

/**
 * Unlinking works even if the page is gone, so that a dead link can be removed.
 */
function LinkedRow({ kind: { noun, icon: Glyph }, records, pageId, rowId, onClear }: LinkedRowProps) {
  const { resolvePage } = useSpaces()
  const { openPage } = useTabs()
  // Without a page, the button gets no click handler but can still be focused, because it is only
  // marked with `aria-disabled`. The title is not rendered either, so no rows are requested for
  // that page.
  const page = resolvePage(pageId)?.page
  const open = () => {
    // The row is staged before the page opens, so that the page can find it when it appears.
    stageReveal(pageId, rowId)
    openPage(pageId, { newTab: true })
  }
  return (
    <div className="flex min-h-8 min-w-0 items-center gap-1">
      <Glyph className="size-4 shrink-0 text-muted-foreground" />
      <button
        type="button"
        aria-disabled={!page || undefined}
        title={
          page ? `Open this ${noun} in ${page.name} — in a new tab` : 'The page this was linked to is gone'
        }
        onClick={page && open}
        className={cx(
          'flex min-h-7 min-w-0 items-center gap-1 rounded-menu px-1.5 text-left focus-ring',
          page ? 'transition-colors hover:bg-fill-2' : 'text-muted-foreground',
        )}
      >
        <span className="line-clamp-2 leading-4.5">
          {page ? (
            <RowTitle records={records as Records<Task | Goal>} pageId={pageId} rowId={rowId} noun={noun} />
          ) : (
            'Linked page is gone'
          )}
        </span>
        {page && <ArrowUpRight className="size-3.5 shrink-0 text-muted-foreground" />}
      </button>
      <IconButton size="sm" label={`Unlink this ${noun}`} onClick={onClear} className="ml-auto">
        <Unlink className="size-3.5" />
      </IconButton>
    </div>
  )
}

interface RowTitleProps {
  records: Records<Task | Goal>
  pageId: string
  rowId: string
  noun: string
}

/**
 * Rendered only when the page exists. The row may still be loading, deleted or impossible to load,
 * and each case has its own text.
 */
function RowTitle({ records, pageId, rowId, noun }: RowTitleProps) {
  // This call is here for the load error, which tells a failed request from one that is still
  // running.
  const { isError } = useRows(records, pageId)
  const { row, state } = useLinkedRow(records, pageId, rowId)
  // A row that is at hand is shown even if the latest request failed.
  if (row) return row.title.trim() || <em className="text-muted-foreground">{`Untitled ${noun}`}</em>
  // A deleted row is reported as gone even if there is a load error as well. If neither applies,
  // `missing` is false and the text says that it is loading.
  const missing = state === 'deleted' ? 'is gone' : isError && 'could not be loaded'
  return <span className="text-muted-foreground">{missing ? `This ${noun} ${missing}` : 'Loading…'}</span>
}
