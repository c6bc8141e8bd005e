/*
 * Shows the sheets of a note as tabs with arrows, next to the word count, the save status and the
 * zoom controls. It keeps no state: switching goes out through `onActivate`, and edits go out
 * through `onChange` as functions from the current sheets to the new ones. Edits that also decide
 * which sheet is active pass through `change`, while renaming calls `onChange` directly. On narrow
 * screens, the status appears only if it contains an alert.
 */
import { ChevronLeft, ChevronRight, Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { IconButton } from '@/components/ui/IconButton'
import { counted } from '@/lib/counted'
import { cx } from '@/lib/cx'
import { countWords, type Sheet } from '../../model'
import { addSheet, duplicateSheet, removeSheet, renameSheet } from './sheetEdits'
import { SheetTab } from './SheetTab'
import { ZoomControls } from './ZoomControls'

interface SheetBarProps {
  sheets: readonly Sheet[]
  /**
   * Must be one of the objects in `sheets`, not a copy, because its position and the lit tab are
   * found by identity.
   */
  active: Sheet
  onActivate: (id: string) => void
  /** `edit` gets the current sheets and returns the new ones. */
  onChange: (edit: (sheets: readonly Sheet[]) => Sheet[]) => void
  zoom: number
  onZoom: (zoom: number) => void
  locked: boolean
  /** Says whether the note is saved. */
  status: ReactNode
}

/** The bar at the bottom of an open note: its sheets, its length and the text size. */
export function SheetBar({
  sheets,
  active,
  onActivate,
  onChange,
  zoom,
  onZoom,
  locked,
  status,
}: SheetBarProps) {
  // Counts the active sheet only, not the whole note.
  const { words, characters } = countWords(active)
  const activeIndex = sheets.indexOf(active)
  // At either end, the index falls outside the array and gives undefined, which disables that
  // arrow. With the first of three sheets active, `before` is `sheets[-1]` and `after` is
  // `sheets[1]`.
  const [before, after] = [sheets[activeIndex - 1], sheets[activeIndex + 1]]
  // A single sheet has no tabs or arrows. The count then fills the free space and stays visible on
  // narrow screens.
  const many = sheets.length > 1
  /** Applies an edit and activates the sheet that it returns as `active`. */
  const change = (edit: (sheets: readonly Sheet[]) => { sheets: Sheet[]; active: string }) =>
    onChange((now) => {
      // Runs on the sheets that `onChange` hands over, which may be newer than those of this
      // render. The sheet to activate is known only from the result, hence the call to
      // `onActivate` in here.
      const next = edit(now)
      onActivate(next.active)
      return next.sheets
    })

  return (
    <footer className="sticky bottom-0 z-10 flex h-11 shrink-0 items-center gap-2 border-t border-border bg-background px-4 text-small text-muted-foreground md:px-6">
      {!locked && (
        <IconButton
          size="sm"
          label="Add a sheet"
          title="Add a sheet — another page inside this note"
          onClick={() => change(addSheet)}
        >
          <Plus className="size-4" />
        </IconButton>
      )}
      {many && (
        <>
          <IconButton
            size="sm"
            label="Previous sheet"
            disabled={!before}
            onClick={() => before && onActivate(before.id)}
          >
            <ChevronLeft className="size-4" />
          </IconButton>
          <IconButton
            size="sm"
            label="Next sheet"
            disabled={!after}
            onClick={() => after && onActivate(after.id)}
          >
            <ChevronRight className="size-4" />
          </IconButton>
          <div className="flex min-w-0 flex-1 [scrollbar-width:none] gap-1 overflow-x-auto text-foreground">
            {sheets.map((sheet, index) => (
              <SheetTab
                key={sheet.id}
                sheet={sheet}
                number={index + 1}
                active={sheet === active}
                locked={locked}
                onActivate={() => onActivate(sheet.id)}
                onRename={(name) => onChange((now) => renameSheet(now, sheet.id, name))}
                items={[
                  {
                    id: 'duplicate',
                    label: 'Duplicate',
                    // Names the sheet by its id, as its index in `now` may differ from the one
                    // drawn.
                    onSelect: () => change((now) => duplicateSheet(now, sheet.id)),
                  },
                  {
                    id: 'delete',
                    label: 'Delete sheet',
                    danger: true,
                    separatorBefore: true,
                    // Takes the active id as well, because the sheet being deleted need not be the
                    // active one and the result has to say which is active afterwards.
                    onSelect: () => change((now) => removeSheet(now, sheet.id, active.id)),
                  },
                ]}
              />
            ))}
          </div>
        </>
      )}
      {/* On a phone, the sheets need the space. */}
      <p className={cx('truncate px-2 tabular-nums', many ? 'max-md:hidden' : 'flex-1 text-center')}>
        {`${counted(words, 'word')} · ${counted(characters, 'character')}`}
      </p>
      <div className="shrink-0 px-2 max-md:not-has-[[role=alert]]:hidden">{status}</div>
      <ZoomControls zoom={zoom} onZoom={onZoom} />
    </footer>
  )
}
