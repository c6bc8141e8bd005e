/*
 * Draws the steps of a goal inside a note, or offers a picker while the block has no source.
 * Picking a goal stores its page, its id and its title at that time in the block; removing the
 * diagram sets the source back to null, which brings the picker back. With a source, the page is
 * resolved first and the goal is then looked up on that page, so the steps come from the goal's
 * own data and not from the note.
 */
import { ArrowUpRight, Network, Unlink } from 'lucide-react'
import { useState } from 'react'
import { IconButton } from '@/components/ui/IconButton'
import { goals } from '@/features/goals/data'
import { titleOf } from '@/features/goals/model'
import { GOAL_KINDS } from '@/features/links/kinds'
import { useLinkedRow } from '@/features/links/linkedRow'
import { TargetPicker } from '@/features/links/TargetPicker'
import { cx } from '@/lib/cx'
import { useRows } from '@/workspace/records/hooks'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Block, DiagramSource } from '../../../model'
import { useEditor } from '../EditorContext'
import { PromptButton } from '../PromptButton'
import { GoalSteps } from './GoalSteps'

/** Shows the current steps of a goal, or a picker if no goal is chosen yet. */
export function GoalDiagramBlock({ block }: { block: Block }) {
  const { actions, locked } = useEditor()
  const [open, setOpen] = useState(false)
  const setSource = (source: DiagramSource | null) => actions.patch(block.id, { source })
  // The hooks above run before this return, so their order stays the same when a source is set or
  // cleared.
  if (block.source)
    return <LinkedGoal blockId={block.id} source={block.source} onClear={() => setSource(null)} />
  return (
    <PromptButton
      blockId={block.id}
      icon={Network}
      label="Draw a goal’s steps here"
      disabled={locked}
      open={open}
      onOpenChange={setOpen}
    >
      <TargetPicker
        kinds={GOAL_KINDS}
        onPick={({ pageId, row }) => {
          // A pick without a row names no goal, so nothing is stored, though the picker closes all
          // the same.
          if (row) setSource({ pageId, goalId: row.id, label: titleOf(row) })
          setOpen(false)
        }}
      />
    </PromptButton>
  )
}

interface LinkedGoalProps {
  blockId: string
  source: DiagramSource
  onClear: () => void
}

function LinkedGoal({ blockId, source, onClear }: LinkedGoalProps) {
  // The label is the title from when the goal was picked. It stands in while the goal is not
  // available, for example after its page is gone.
  const { pageId, goalId, label } = source
  const { locked, onOpen } = useEditor()
  const page = useSpaces().resolvePage(pageId)?.page
  // This supplies just the error and the retry. The goal itself comes from the lookup below.
  const { isError, refetch } = useRows(goals, page?.id)
  const { row: goal, state } = useLinkedRow(goals, page?.id, goalId)
  // The order of the cases below the title matters. A missing page comes first, and a goal at hand
  // comes before the error, so a failed reload does not hide steps that can still be drawn.
  // "Loading…" is what remains when nothing else applies. Without a page the button can still take
  // the focus, since `aria-disabled` does not disable it, but it has no click handler.
  return (
    <div className="group/link">
      <div className="flex items-center gap-1">
        <Network className="mr-1 size-4.5 shrink-0 text-muted-foreground" />
        <button
          type="button"
          data-block={blockId}
          aria-disabled={!page || undefined}
          title={page ? `Open this goal in ${page.name} — in a new tab` : 'That page is gone'}
          onClick={page && (() => onOpen({ pageId, rowId: goalId }))}
          className={cx(
            'flex min-w-0 items-center gap-2 rounded-menu px-1 font-medium focus-ring',
            page ? 'transition-colors hover:bg-fill-2' : 'text-muted-foreground',
          )}
        >
          <span className="line-clamp-2 text-left">{goal ? titleOf(goal) : label}</span>
          {page && <ArrowUpRight className="size-3.5 shrink-0 text-muted-foreground" />}
        </button>
        {!locked && (
          <IconButton
            size="sm"
            danger
            label="Remove this diagram"
            onClick={onClear}
            className="opacity-0 transition group-hover/link:opacity-100 focus-visible:opacity-100 pointer-coarse:opacity-100"
          >
            <Unlink className="size-4" />
          </IconButton>
        )}
      </div>
      <div className="text-[0.8125em]/[1.5] text-muted-foreground">
        {!page ? (
          'The page this goal was on is gone.'
        ) : goal ? (
          <GoalSteps goal={goal} />
        ) : state === 'deleted' ? (
          'That goal has been deleted.'
        ) : isError ? (
          <button
            type="button"
            onClick={() => void refetch()}
            className="rounded-check underline underline-offset-4 focus-ring"
          >
            The goal could not be loaded. Try again
          </button>
        ) : (
          'Loading…'
        )}
      </div>
    </div>
  )
}
