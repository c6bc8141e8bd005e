import { Search } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useRef, useState, type KeyboardEvent } from 'react'
import { closeDialogs } from '@/components/ui/layers/closeDialogs'
import { DialogContent, DialogTitle } from '@/components/ui/layers/Dialog'
import { focusRegion } from '@/components/ui/layers/focusPlace'
import { leaveSession } from '@/features/focus/runningSession'
import { isComposing } from '@/lib/input/keys'
import type { PaletteEntry } from './entries'
import { optionId, ResultList } from './ResultList'
import { searchIndexItems } from './search'
import { useEntries } from './useEntries'

interface PalettePanelProps {
  open: boolean
  initialQuery: string
  onToggleSidebar: () => void
  onNewSpace: () => void
}

/** The dialog of one opening, from its first query to the choice. */
export function PalettePanel(props: PalettePanelProps) {
  const opensPage = useRef(false)
  return (
    <DialogContent
      showCloseButton={false}
      aria-describedby={undefined}
      // The primitive would mark what has been typed so far, and the next letter would replace it.
      onOpenAutoFocus={(event) => {
        event.preventDefault()
        if (event.target instanceof Element) focusAtEnd(event.target.querySelector('input'))
      }}
      // What had the focus went with the page before, and the next Tab would begin at the window's top.
      onCloseAutoFocus={() => {
        if (opensPage.current && document.activeElement === document.body) {
          focusRegion(document.querySelector('main'))
        }
      }}
      className="overflow-hidden p-0 md:top-[18%] md:max-w-160 md:translate-y-0"
    >
      <DialogTitle className="sr-only">Search Nuvra</DialogTitle>
      <SearchBox {...props} onRun={({ page }) => (opensPage.current = page !== undefined)} />
    </DialogContent>
  )
}

interface SearchBoxProps extends PalettePanelProps {
  onRun: (entry: PaletteEntry) => void
}

function SearchBox({ open, initialQuery, onToggleSidebar, onNewSpace, onRun }: SearchBoxProps) {
  const [query, setQuery] = useState(initialQuery)
  /** The row that was gone to; until then, and for every new query, it is the first one. */
  const [marked, setMarked] = useState<{ id: string | undefined; byKey: boolean } | null>(null)
  const { entries, pending } = useEntries(open, query, {
    toggleSidebar: onToggleSidebar,
    newSpace: onNewSpace,
  })
  const results = searchIndexItems(entries, query)
  const listId = useId()
  // Rows that arrive later may move it.
  const found = results.findIndex(({ id }) => id === marked?.id)
  const at = Math.max(0, found)
  const mark = (index: number, byKey: boolean) => setMarked({ id: results[index]?.id, byKey })

  const run = (entry: PaletteEntry | undefined) => {
    // On its way out the dialog still hears the keys.
    if (!entry || !open) return
    onRun(entry)
    // The search may have been opened over another one, such as the settings of the page that is left.
    closeDialogs()
    leaveSession()
    entry.run()
  }
  /** The query whose Enter came before anything was found. */
  const [asked, setAsked] = useState<string | null>(null)
  const waits = asked === query && !pending
  const runFirst = useEffectEvent(() => run(results[at]))
  useEffect(() => {
    if (waits) runFirst()
  }, [waits])

  const press = (event: KeyboardEvent) => {
    if (isComposing(event)) return
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      event.preventDefault()
      if (results.length > 0) mark((at + step + results.length) % results.length, true)
    } else if (event.key === 'Enter' && results[at]) {
      event.preventDefault()
      run(results[at])
    } else if (event.key === 'Enter' && pending) setAsked(query)
  }
  return (
    <div onKeyDown={press}>
      <div className="flex h-14 items-center gap-3.25 border-b border-border px-4.5">
        <Search className="size-4.5 shrink-0 text-muted-foreground" />
        <input
          role="combobox"
          aria-expanded={results.length > 0}
          aria-controls={listId}
          aria-activedescendant={results.length > 0 ? optionId(listId, at) : undefined}
          aria-autocomplete="list"
          aria-label="Search"
          placeholder="Search tasks, goals, events, notes and pages…"
          autoComplete="off"
          spellCheck={false}
          value={query}
          onChange={(event) => {
            setQuery(event.target.value)
            setMarked(null)
          }}
          className="h-full min-w-0 flex-1 bg-transparent text-[17px]/6 outline-none max-md:placeholder:text-small"
        />
      </div>
      {/* A sheet hangs on the window's lower edge; were it to shrink, the field would move. */}
      <div className="max-md:h-[52dvh]">
        {results.length > 0 ? (
          <ResultList
            id={listId}
            query={query}
            entries={results}
            cursor={at}
            ahead={marked?.byKey ?? false}
            onCursor={(index) => mark(index, false)}
            onRun={run}
          />
        ) : (
          <p role="status" className="px-4.5 py-8 text-center text-muted-foreground">
            {pending ? 'Searching…' : `Nothing matches “${query}”.`}
          </p>
        )}
      </div>
    </div>
  )
}

/** What was typed elsewhere is there already; the next letter comes after it. */
function focusAtEnd(input: HTMLInputElement | null) {
  input?.focus()
  input?.setSelectionRange(input.value.length, input.value.length)
}
