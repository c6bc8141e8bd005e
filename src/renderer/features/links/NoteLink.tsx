/*
 * Lets a row point to a note: without a link it offers a picker, and with one it shows the note's
 * title as a button that opens it in a new tab. The link is owned by the parent, and each change
 * goes out through `onChange`, with null for unlinking. A link carries a copy of the title, which
 * stands in whenever the note itself can't be found among the loaded rows.
 */
import { ArrowUpRight, Link2, Unlink } from 'lucide-react'
import { useState } from 'react'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { IconButton } from '@/components/ui/IconButton'
import { notes } from '@/features/notes/data'
import { cx } from '@/lib/cx'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import { useRows } from '@/workspace/records/hooks'
import type { RowLink } from '@/workspace/records/types'
import { itemRoute, pageRoute } from '@/workspace/routes'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { KINDS } from './kinds'
import { TargetPicker } from './TargetPicker'

const UNTITLED = 'Untitled note'

interface NoteLinkProps {
  value: RowLink | null
  onChange: (link: RowLink | null) => void
  locked?: boolean | undefined
}

/** A link from a row, such as a task, to a note. */
export function NoteLink({ value, onChange, locked = false }: NoteLinkProps) {
  const [open, setOpen] = useState(false)
  if (value) return <LinkedNote target={value} locked={locked} onClear={() => onChange(null)} />
  // A locked row without a link shows nothing, as there is neither a note to open nor a choice to
  // make.
  if (locked) return null
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger className="-ml-1.5 flex h-7 w-max items-center gap-1.5 rounded-menu px-1.5 text-label text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground data-[state=open]:bg-fill-3">
        <Link2 className="size-3.5" />
        Link a note
      </PopoverTrigger>
      <PopoverContent align="start" className="w-72 p-2">
        <TargetPicker
          kinds={KINDS}
          onPick={({ pageId, row }) => {
            // A pick may come without a row. It is ignored, and the popover stays open.
            if (!row) return
            // The title is copied as it is now. One of only spaces is trimmed to nothing and
            // stored as “Untitled note”.
            onChange({ kind: 'note', pageId, rowId: row.id, label: row.title.trim() || UNTITLED })
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}

interface LinkedNoteProps {
  target: RowLink
  locked: boolean
  onClear: () => void
}

function LinkedNote({ target, locked, onClear }: LinkedNoteProps) {
  const { resolvePage } = useSpaces()
  const { openPath } = useTabs()
  const { pageId, rowId, label } = target
  // Without a page there is nowhere to go: the button stays visible but has no click handler, and
  // the link can still be removed unless the row is locked.
  const page = resolvePage(pageId)
  // A link without a row id leads to the page as a whole.
  const open = () => openPath(rowId ? itemRoute(pageId, rowId) : pageRoute(pageId), { newTab: true })
  return (
    <div className="flex min-w-0 items-center gap-1">
      <PAGE_ICONS.notes className="size-4 shrink-0 text-muted-foreground" />
      <button
        type="button"
        aria-disabled={!page || undefined}
        title={page ? `Open “${label}” — in a new tab` : 'The page this note was on is gone'}
        onClick={page && open}
        className={cx(
          'flex min-h-7 min-w-0 items-center gap-1 rounded-menu px-1.5 text-left text-small/4 focus-ring',
          page ? 'transition-colors hover:bg-fill-2' : 'text-muted-foreground',
        )}
      >
        <span className="line-clamp-2">
          {page ? <NoteTitle pageId={pageId} noteId={rowId} fallback={label} /> : 'Linked page is gone'}
        </span>
        {page && <ArrowUpRight className="size-3.5 shrink-0 text-muted-foreground" />}
      </button>
      {!locked && (
        <IconButton size="sm" label="Unlink this note" title="Unlink" onClick={onClear}>
          <Unlink className="size-3.5" />
        </IconButton>
      )}
    </div>
  )
}

interface NoteTitleProps {
  pageId: string
  noteId: string | null
  /** Shown until the note has been found. */
  fallback: string
}

/**
 * A component of its own, so that the hook that loads the rows runs only when the linked page
 * exists.
 */
function NoteTitle({ pageId, noteId, fallback }: NoteTitleProps) {
  // The data is undefined until the rows have loaded, and a null id matches no row; both lead to
  // the fallback.
  const note = useRows(notes, pageId).data?.find(({ id }) => id === noteId)
  // The current title wins over the stored one, so a renamed note appears under its new name.
  return note ? note.title.trim() || UNTITLED : fallback
}
