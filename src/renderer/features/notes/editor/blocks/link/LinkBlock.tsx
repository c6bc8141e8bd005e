/*
 * Shows a link block according to its target: a picker without one, a task row for a task, and a
 * single line for the rest. The picker ends by patching the target into the block, which makes the
 * next render choose another branch. A calendar takes a detour, because an event is created from
 * the note before there is anything to link to.
 */
import { Link2 } from 'lucide-react'
import { useState } from 'react'
import { createCalendarEvent } from '@/features/links/calendarLink'
import { eventOfNote } from '@/features/links/eventOfNote'
import { EventProgress } from '@/features/links/EventCreator'
import { startEventCreation, clearEventError, useEventCreation } from '@/features/links/eventCreation'
import { TargetPicker, type TargetPick } from '@/features/links/TargetPicker'
import type { RowLink } from '@/workspace/records/types'
import { emptyNote, type Block } from '../../../model'
import { useEditor } from '../EditorContext'
import { PromptButton } from '../PromptButton'
import { kindsFor, linkKind, promptFor } from './linkKinds'
import { LinkedTask } from './LinkedTask'
import { ResolvedLink } from './ResolvedLink'

/** A link to a page, task, goal or calendar, or a picker if it has no target yet. */
export function LinkBlock({ block }: { block: Block }) {
  const { actions } = useEditor()
  const { target } = block
  if (!target) return <Unlinked block={block} />
  const clear = () => actions.patch(block.id, { target: null })
  // A task link without a row falls through to the plain link. The copy of the target repeats
  // `rowId` because the check narrows that property but not the type of the whole object.
  return target.kind === 'task' && target.rowId ? (
    <LinkedTask
      blockId={block.id}
      target={{ ...target, rowId: target.rowId }}
      editable={block.editable === true}
      onToggle={() => actions.patch(block.id, { editable: !block.editable })}
      onClear={clear}
    />
  ) : (
    <ResolvedLink blockId={block.id} target={target} onClear={clear} />
  )
}

function Unlinked({ block }: { block: Block }) {
  const { actions, draft, locked } = useEditor()
  const [open, setOpen] = useState(false)
  const creation = useEventCreation(block.id)
  const link = (target: RowLink) => actions.patch(block.id, { target })

  // The link is made after the event exists, since it needs the new row's id. If the creation
  // fails, neither the link nor the closing is reached, and the block keeps its picker.
  const addToCalendar = (pageId: string, label: string) =>
    startEventCreation(block.id, async () => {
      const rowId = await createCalendarEvent(pageId, eventOfNote(draft.row() ?? emptyNote()))
      link({ kind: 'calendar', pageId, rowId, label })
      setOpen(false)
    })
  const pick = ({ kind, pageId, pageName, row }: TargetPick) => {
    // This returns without closing, so the popover can show the progress or the error of the
    // creation.
    if (kind === 'calendar') {
      addToCalendar(pageId, pageName)
      return
    }
    // A row with a blank title gets "Untitled" and the noun of its kind. A pick without a row is
    // the page itself and takes its name.
    const label = row ? row.title.trim() || `Untitled ${linkKind(kind).noun}` : pageName
    link({ kind: kind as RowLink['kind'], pageId, rowId: row?.id ?? null, label })
    setOpen(false)
  }

  return (
    <PromptButton
      blockId={block.id}
      icon={Link2}
      label={promptFor(block)}
      disabled={locked}
      open={open}
      onOpenChange={(next) => {
        // An error left from an earlier attempt would otherwise take the place of the picker.
        if (next) clearEventError(block.id)
        setOpen(next)
      }}
    >
      {!creation ? (
        <TargetPicker kinds={kindsFor(block)} onPick={pick} />
      ) : (
        <div className="p-2">
          <EventProgress error={creation.error} />
        </div>
      )}
    </PromptButton>
  )
}
