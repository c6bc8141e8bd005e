/*
 * Shows where the quotes of a book are copied to and lets the user change or clear that choice in
 * a popover. The target belongs to the caller and comes in as a prop; the only state here is
 * whether the popover is open. Picking a page and clearing the target both go through `choose`,
 * which closes the popover and reports the result. Once the target names a note, a button opens
 * that note in a new tab.
 */
import { ArrowUpRight, Notebook, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { IconButton } from '@/components/ui/IconButton'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { NOTES_PAGE_KINDS } from '@/features/links/kinds'
import { optionStyles } from '@/features/links/RowPicker'
import { TargetPicker } from '@/features/links/TargetPicker'
import { cx } from '@/lib/cx'
import { itemRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { QuoteTarget } from '../model'

interface DestinationProps {
  /**
   * Null means that quotes stay in the book. A target can also lack a note: its `noteId` is null
   * right after a page is picked, and the button that opens the note is hidden until there is one.
   */
  target: QuoteTarget | null
  onChange: (target: QuoteTarget | null) => void
}

/** Lets the user choose the notes page that the quotes of a book are copied to. */
export function Destination({ target, onChange }: DestinationProps) {
  const { openPath } = useTabs()
  // Controlled, because a choice has to close the popover from code; `onOpenChange` keeps the
  // state in step when the user opens or dismisses it.
  const [open, setOpen] = useState(false)
  // Picking the same page again also passes a target with a null `noteId`, so the link to the
  // earlier note is dropped.
  const choose = (next: QuoteTarget | null) => {
    setOpen(false)
    onChange(next)
  }
  return (
    <div className="mt-1.5 flex min-w-0 items-center gap-1">
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger
          className={cx(
            '-ml-1.5 flex h-7 min-w-0 items-center gap-1.5 rounded-menu px-1.5 text-label focus-ring transition-colors hover:bg-fill-2 data-[state=open]:bg-fill-3',
            !target && 'text-muted-foreground',
          )}
        >
          <Notebook className="size-3.5 shrink-0 text-muted-foreground" />
          <span className="truncate">
            {target ? `Also saved to ${target.pageName}` : 'Kept in this book only'}
          </span>
        </PopoverTrigger>
        <PopoverContent align="start" className="w-72 p-2">
          <TargetPicker
            kinds={NOTES_PAGE_KINDS}
            onPick={({ pageId, pageName }) => choose({ pageId, pageName, noteId: null })}
          />
          {target && (
            <div className="-mx-2 mt-2 border-t border-border px-2 pt-2">
              <button type="button" className={optionStyles} onClick={() => choose(null)}>
                <Trash2 className="size-4 shrink-0 text-muted-foreground" />
                Keep quotes in this book only
              </button>
              <p className="px-2 pt-1 pb-0.5 text-label text-muted-foreground">
                Quotes already sent stay in that note.
              </p>
            </div>
          )}
        </PopoverContent>
      </Popover>
      {target?.noteId && (
        <IconButton
          size="sm"
          label="Open the note these quotes go to"
          title="Open the note — in a new tab"
          onClick={() => openPath(itemRoute(target.pageId, target.noteId ?? ''), { newTab: true })}
        >
          <ArrowUpRight className="size-3.5" />
        </IconButton>
      )}
    </div>
  )
}
