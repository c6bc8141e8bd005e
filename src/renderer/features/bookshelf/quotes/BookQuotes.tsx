/*
 * Lists the quotes of a book and lets the user add and remove them and choose where copies go. The
 * text being typed lives in the caller's draft; the component itself remembers only whether the
 * form was last opened or closed. Saving empties the draft, closes the form and then appends the
 * quote through `onPatch`. Copying to the notes is left to `useQuoteDelivery`, whose result
 * decides whether an alert appears. When locked, the quotes stay readable, but the form, the
 * remove buttons and the destination are gone.
 */
import { Plus, Quote } from 'lucide-react'
import { useState, type KeyboardEvent } from 'react'
import { PanelField } from '@/components/page/panel/panelFields'
import { RemoveLine } from '@/components/page/panel/RemoveLine'
import type { DraftProps } from '@/components/page/panel/useDraft'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { isComposing } from '@/lib/input/keys'
import { writeTyped } from '@/lib/input/writeTyped'
import type { Patch } from '@/workspace/records/types'
import { emptyQuote, type Book } from '../model'
import { Destination } from './Destination'
import { useQuoteDelivery } from './useQuoteDelivery'

/**
 * Has no commit handler, since nothing is written to the book before the user saves.
 */
type Draft = Pick<DraftProps, 'value' | 'onChange'>

/**
 * `page` is free text. Digits alone are listed with a prefix, so "12" appears as "p. 12", while
 * "ch. 3" appears unchanged.
 */
interface QuoteDraft {
  text: Draft
  page: Draft
}

interface BookQuotesProps {
  book: Book
  /** The bookshelf page that holds the book. */
  pageId: string
  locked: boolean
  /** The quote that is being typed. */
  draft: QuoteDraft
  onPatch: (fields: Patch<Book>) => void
}

/** The quotes of a book, and the notes page that they are copied to. */
export function BookQuotes({ book, pageId, locked, draft, onPatch }: BookQuotesProps) {
  const { quotes, quoteTarget } = book
  // Runs on every render, locked or not, and is told about the lock instead of being skipped, as
  // hooks must not be called conditionally.
  const hasFailed = useQuoteDelivery(pageId, book, locked)
  /** Whether the user has last opened or closed the form; null before that. */
  const [opened, setOpened] = useState<boolean | null>(null)
  // Text in either field keeps the form open, whatever `opened` says. A draft that outlives this
  // component is therefore visible again when the component mounts anew.
  const isOpen = opened || draft.text.value !== '' || draft.page.value !== ''
  // Emptying both fields is part of closing, because a leftover in one of them would hold the form
  // open. Setting false and not null also makes the Add button take the focus when it returns,
  // which it does not do when the panel first appears.
  const close = () => {
    setOpened(false)
    draft.text.onChange('')
    draft.page.onChange('')
  }
  const save = () => {
    // Both values are taken before `close` empties the draft.
    const [text, page] = [draft.text.value, draft.page.value]
    // The Save button is disabled for a blank quote, but the keyboard shortcuts get here directly.
    // A page without a quote is not saved either, and the form stays open.
    if (!text.trim()) return
    close()
    // Appends to the quotes that the book has when the patch is applied, so that one added since
    // this render is not lost.
    writeTyped(() => onPatch((now) => ({ quotes: [...now.quotes, emptyQuote(text, page)] })))
  }
  return (
    <PanelField label="Quotes" hint={quotes.length > 0 && quotes.length}>
      {quotes.length > 0 && (
        <ul data-lenis-prevent className="-mx-1.5 mb-1 max-h-56 overflow-y-auto overscroll-contain">
          {quotes.map(({ id, text, page }) => (
            <li key={id} className="group relative rounded-control py-1.5 pr-7 pl-1.5 hover:bg-fill-2">
              <blockquote className="border-l-2 border-border-strong pl-2.5 text-small wrap-break-word whitespace-pre-wrap select-text">
                {text}
                {page && (
                  <footer className="mt-0.5 text-label text-muted-foreground">
                    {/^\d+$/.test(page) ? `p. ${page}` : page}
                  </footer>
                )}
              </blockquote>
              {!locked && (
                <RemoveLine
                  aria-label="Remove this quote"
                  title={
                    quoteTarget
                      ? 'Remove from this book. A copy already sent to your notes stays there.'
                      : 'Remove this quote'
                  }
                  onClick={() => onPatch((now) => ({ quotes: now.quotes.filter((each) => each.id !== id) }))}
                  className="absolute top-1 right-0.5"
                />
              )}
            </li>
          ))}
        </ul>
      )}
      {!locked && isOpen && <QuoteForm draft={draft} onSave={save} onCancel={close} />}
      {!locked && !isOpen && (
        <Button
          variant="secondary"
          size="sm"
          autoFocus={opened === false}
          onClick={() => setOpened(true)}
          className="mt-1"
        >
          <Plus />
          {quotes.length > 0 ? 'Another quote' : 'Add a quote'}
        </Button>
      )}
      {!locked && <Destination target={quoteTarget} onChange={(next) => onPatch({ quoteTarget: next })} />}
      {hasFailed && (
        <p role="alert" className="mt-1 text-label text-danger-text">
          Saved on the book, but could not be written to your notes.
        </p>
      )}
    </PanelField>
  )
}

interface QuoteFormProps {
  draft: QuoteDraft
  onSave: () => void
  onCancel: () => void
}

/**
 * One handler on the wrapper serves both fields and the buttons, since key events bubble up to it.
 */
function QuoteForm({ draft: { text, page }, onSave, onCancel }: QuoteFormProps) {
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    // While an input method is composing, Enter and Escape belong to it: they accept or drop the
    // suggestion and must not save or cancel the quote.
    if (isComposing(event)) return
    // True for the page field and false for the textarea, where a plain Enter has to insert a line
    // break.
    const isLine = event.target instanceof HTMLInputElement
    // In the textarea, saving takes Ctrl or Cmd with Enter. A plain Enter on a button falls
    // through to the bare return, so its default is kept and the button is pressed as usual.
    if (event.key === 'Enter' && (isLine || event.ctrlKey || event.metaKey)) onSave()
    else if (event.key === 'Escape') onCancel()
    else return
    // Otherwise Escape would also close the panel.
    event.preventDefault()
  }
  return (
    <div className="mt-1 flex flex-col gap-2" onKeyDown={onKeyDown}>
      <textarea
        data-draft
        autoFocus
        rows={3}
        aria-label="Quote"
        placeholder="Type or paste the quotation."
        value={text.value}
        onChange={(event) => text.onChange(event.target.value)}
        className="block w-full resize-none rounded-field border border-border-strong bg-card px-[11px] py-2 text-small focus-ring-field"
      />
      <div className="flex gap-2">
        <Input
          data-draft
          aria-label="Page or location"
          placeholder="Page"
          value={page.value}
          onChange={(event) => page.onChange(event.target.value)}
          className="h-8 w-20 flex-1 text-small"
        />
        <Button size="sm" disabled={!text.value.trim()} onClick={onSave}>
          <Quote />
          Save
        </Button>
        <Button variant="secondary" size="sm" onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </div>
  )
}
