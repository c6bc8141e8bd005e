/*
 * Shows a link as one line with an icon, a name and a button that opens the target. Whether the
 * page can be resolved decides the rest: without it the line keeps the stored label, says that the
 * page is gone and does nothing on a click. A goal is the one kind whose name is looked up again;
 * the others show the label from when they were linked.
 */
import { ArrowUpRight } from 'lucide-react'
import { goals } from '@/features/goals/data'
import { useLinkedRow } from '@/features/links/linkedRow'
import { cx } from '@/lib/cx'
import type { RowLink } from '@/workspace/records/types'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useEditor } from '../EditorContext'
import { linkKind } from './linkKinds'
import { UnlinkButton } from './UnlinkButton'

interface ResolvedLinkProps {
  blockId: string
  target: RowLink
  onClear: () => void
}

/** A link to a page, goal or calendar, in one line. */
export function ResolvedLink({ blockId, target, onClear }: ResolvedLinkProps) {
  const { locked, onOpen } = useEditor()
  const { resolvePage } = useSpaces()
  const page = resolvePage(target.pageId)
  // The capital letter is needed, because JSX takes a lower-case tag for an HTML element.
  const { icon: Glyph } = linkKind(target.kind)
  // The goal's title is a component of its own, so its lookup runs just for goals that have a row
  // and a page.
  return (
    <div className="group/link flex min-w-0 items-center gap-1 text-[0.9375em]">
      <button
        type="button"
        data-block={blockId}
        aria-disabled={!page || undefined}
        title={page ? `Open ${target.label} — in a new tab` : 'The page this was linked to is gone'}
        onClick={page && (() => onOpen(target))}
        className={cx(
          '-ml-1.5 flex min-h-9 min-w-0 items-center gap-2 rounded-menu px-1.5 text-left font-medium focus-ring',
          page ? 'text-primary-strong transition-colors hover:bg-fill-2' : 'text-muted-foreground',
        )}
      >
        <Glyph className="size-4 shrink-0" />
        <span className="line-clamp-2">
          {!page ? (
            `${target.label} — page is gone`
          ) : target.kind === 'goal' && target.rowId ? (
            <GoalTitle pageId={target.pageId} goalId={target.rowId} label={target.label} />
          ) : (
            target.label
          )}
        </span>
        {page && <ArrowUpRight className="size-3.5 shrink-0" />}
      </button>
      {!locked && <UnlinkButton onClick={onClear} />}
    </div>
  )
}

/** The current title of a goal. Until the goal is loaded, this is the label that is stored with the link. */
function GoalTitle({ pageId, goalId, label }: { pageId: string; goalId: string; label: string }) {
  // The row is absent both while it loads and once it is deleted, so the state is needed to tell
  // the two apart.
  const { row: goal, state } = useLinkedRow(goals, pageId, goalId)
  // A loaded goal with a blank title shows "Untitled" and does not fall back to the stored label,
  // which may be an older title.
  if (goal) return goal.title.trim() || 'Untitled'
  return state === 'deleted' ? `${label} — deleted` : label
}
