/*
 * Draws the expanding search of a toolbar without holding any state: `open` and `query` come from
 * the parent, and changes go back through `onOpen` and `onQuery`. The search button and Escape
 * both end in `close`, which also clears the query. A press outside closes the field only while
 * the query is empty.
 */
import { Search, X } from 'lucide-react'
import { useEffect, useEffectEvent, useRef } from 'react'
import { flushSync } from 'react-dom'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { IconButton } from '@/components/ui/IconButton'

interface SearchFieldProps {
  noun: string
  query: string
  onQuery: (text: string) => void
  open: boolean
  onOpen: (open: boolean) => void
}

/**
 * A search button that expands into a field. Closing the field clears the query, so that rows are never hidden without
 * a visible reason.
 */
export function SearchField({ noun, query, onQuery, open, onOpen }: SearchFieldProps) {
  // Wraps the button as well as the input, so a press on either counts as inside.
  const field = useRef<HTMLDivElement>(null)
  const input = useRef<HTMLInputElement>(null)

  const start = () => {
    // The input exists only while the field is open. Without the synchronous render,
    // `input.current` would still be null on the next line.
    flushSync(() => onOpen(true))
    input.current?.focus()
  }
  const close = () => {
    onOpen(false)
    // Closing an empty field does not report a change of the query.
    if (query) onQuery('')
  }

  // An effect event sees the current `query`, so the listener need not be attached again after
  // every key.
  const pressOutside = useEffectEvent((event: PointerEvent) => {
    if (query || (event.target instanceof Node && field.current?.contains(event.target))) return
    // Closing the field moves the other buttons of the toolbar, one of which may be pressed right now.
    afterPress(() => onOpen(false))
  })
  useEffect(() => {
    if (!open) return
    const press = (event: PointerEvent) => pressOutside(event)
    // Listens in the capture phase, so a handler further down that stops the event cannot hide the
    // press. The removal must pass the same flag to match.
    document.addEventListener('pointerdown', press, true)
    return () => document.removeEventListener('pointerdown', press, true)
  }, [open])

  return (
    <div
      ref={field}
      role="search"
      aria-label={`${noun}s`}
      className={cx(
        'flex h-8 min-w-8 basis-8 items-center rounded-field transition-[flex-grow] duration-200 in-data-compact:h-7 in-data-compact:min-w-7 in-data-compact:basis-7',
        open ? 'grow bg-fill-2' : 'grow-0',
      )}
    >
      <IconButton
        label={open ? 'Close search' : `Search ${noun}s`}
        className="in-data-compact:size-7"
        onClick={open ? close : start}
      >
        <Search className="size-[17px]!" />
      </IconButton>
      {open && (
        <input
          ref={input}
          value={query}
          aria-label={`Search ${noun}s`}
          placeholder={`Search ${noun}s…`}
          className="h-full min-w-0 flex-1 bg-transparent px-1 text-small outline-none"
          onChange={(event) => onQuery(event.target.value)}
          onKeyDown={(event) => {
            // While text is being composed, Escape belongs to the input method and not to the
            // field.
            if (event.key !== 'Escape' || isComposing(event)) return
            event.stopPropagation()
            // The first button is the search button, which remains after the input is gone.
            // Without this, the focus would be lost with the input.
            field.current?.querySelector('button')?.focus()
            close()
          }}
        />
      )}
      {open && query && (
        <button
          type="button"
          aria-label="Clear search"
          className="fingertip mr-1 grid size-6 flex-none place-items-center rounded-menu text-muted-foreground focus-ring hover:bg-fill-2 hover:text-foreground"
          onClick={() => {
            onQuery('')
            // The clear button disappears along with the query, so the focus returns to the input
            // for the next search.
            input.current?.focus()
          }}
        >
          <X className="size-3.5" />
        </button>
      )}
    </div>
  )
}
