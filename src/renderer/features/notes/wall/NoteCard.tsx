/*
 * Draws one note as a clickable card: an optional cover, the header with icon and title, tags and
 * date, a faded text preview and the sheet count. What differs per note comes in `note`, while
 * settings and callbacks shared by the page come in one `tools` object. A click anywhere on the
 * card, including one that bubbles up from the covering button, opens the note; a context-menu
 * event first reports it as selected. Parts with nothing to show are left out, except that an
 * empty title or preview gets a placeholder text.
 */
import { Layers, Pin } from 'lucide-react'
import { memo } from 'react'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { ActionsButton, ContextActions } from '@/components/ui/layers/menu'
import { OverflowPills, vocabularyItem, type VocabularyItem } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import type { MenuItems } from '@/lib/menu'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import { previewBlocks, type Note } from '../model'
import { cardSize, type NoteSettings } from '../settings'
import { NoteCover } from './NoteCover'
import { PreviewLine } from './PreviewLine'

/** What all cards of a page share. */
export interface CardTools {
  /**
   * Decides how many blocks are requested for the preview; the card itself fills the height it is
   * given.
   */
  size: NoteSettings['cardSize']
  /**
   * A note's own `coverOff` still hides its cover when this is true.
   */
  showCovers: boolean
  /**
   * Turns off the context menu of the card; opening the note by a click does not depend on it.
   */
  locked: boolean
  /** The page's categories. */
  tags: readonly VocabularyItem[]
  /**
   * Gives a key that stays the same when a new note is saved and its id changes, so the sun on the
   * cover does not jump.
   */
  keyOf: (noteId: string) => string
  onSelect: (note: Note) => void
  onOpen: (note: Note) => void
  menuOf: (note: Note) => MenuItems
}

/** How many blocks a card renders beyond the lines that fit: the last lines fade out. */
const EXTRA_BLOCKS = 2

/**
 * Thanks to `memo`, a card renders again only if `note` or `tools` is a different object, so
 * callers should keep the identity of `tools` steady.
 */
export const NoteCard = memo(function NoteCard({ note, tools }: { note: Note; tools: CardTools }) {
  const { size, locked, tags, onSelect, onOpen } = tools
  // The context menu and the actions button share this function, so both offer the same items.
  const menu = () => tools.menuOf(note)
  // Trimmed, so that a title made of spaces counts as empty and shows as "Untitled".
  const title = note.title.trim()
  // With a `body` of 5, for example, 7 blocks are requested, and the overflow is clipped under the
  // fade.
  const blocks = previewBlocks(note, cardSize(size).body + EXTRA_BLOCKS)
  return (
    <ContextActions items={menu} disabled={locked}>
      <article
        data-note={note.id}
        onClick={() => onOpen(note)}
        onContextMenu={() => onSelect(note)}
        className="group relative flex h-full cursor-pointer flex-col rounded-card border border-border bg-card shadow-card transition-colors hover:border-primary/60 data-[state=open]:border-primary/60"
      >
        {/*
         * Makes the card reachable by keyboard. Lies below the other controls, and its clicks bubble up to the card.
         */}
        <button
          type="button"
          aria-label={title || 'Untitled'}
          className="absolute inset-0 rounded-card focus-ring"
        />
        {tools.showCovers && !note.coverOff && <NoteCover note={note} sunKey={tools.keyOf(note.id)} />}
        <div className="flex min-h-0 flex-1 flex-col px-3.5 pt-2.5 pb-3">
          <header className="relative flex min-h-6 shrink-0 items-center gap-2">
            <PageIcon
              page={note}
              typeIcon={PAGE_ICONS.notes}
              className="size-4 shrink-0 text-soft-foreground"
            />
            <h2
              dir="auto"
              className={cx(
                'line-clamp-2 min-w-0 flex-1 text-card font-semibold',
                !title && 'font-normal text-muted-foreground italic',
              )}
            >
              {title || 'Untitled'}
            </h2>
            {note.pinned && (
              <Pin aria-label="Pinned" className="size-3.5 shrink-0 fill-current text-soft-foreground" />
            )}
            <ActionsButton
              items={menu}
              align="end"
              label={`Actions for ${note.title || 'this note'}`}
              className="absolute -right-1 bg-card opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100 data-[state=open]:opacity-100 pointer-coarse:relative pointer-coarse:right-0 pointer-coarse:opacity-100"
            />
          </header>
          {(note.tags.length > 0 || note.date) && (
            <div className="relative mt-1.5 flex h-6 shrink-0 items-center gap-3">
              <div className="min-w-0 flex-1">
                <OverflowPills items={note.tags.map((id) => vocabularyItem(tags, id))} />
              </div>
              {note.date && (
                <time dateTime={note.date} className="shrink-0 text-small text-muted-foreground">
                  {formatDayDate(note.date)}
                </time>
              )}
            </div>
          )}
          <div className="mt-2 min-h-0 flex-1 overflow-hidden mask-b-from-70% text-small/5 text-muted-foreground">
            {blocks.map((block) => (
              <PreviewLine key={block.id} block={block} />
            ))}
            {blocks.length === 0 && <p className="italic">Empty note</p>}
          </div>
          {note.sheets.length > 1 && (
            <p className="mt-2 flex shrink-0 items-center gap-1.5 text-label text-muted-foreground">
              <Layers className="size-3.5" />
              {`${note.sheets.length} sheets`}
            </p>
          )}
        </div>
      </article>
    </ContextActions>
  )
})
