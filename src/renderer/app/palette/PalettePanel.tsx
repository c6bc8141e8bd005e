import { Search } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useRef, useState, type KeyboardEvent } from 'react'
import { closeDialogs } from '@/components/ui/layers/closeDialogs'
import { DialogContent, DialogTitle } from '@/components/ui/layers/Dialog'
import { focusRegion } from '@/components/ui/layers/focusReturn'
import { minimizeSession } from '@/features/focus/runningSession'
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

/** The content of the palette. It is mounted again each time the palette opens. */
export function PalettePanel(props: PalettePanelProps) {
  const opensPage = useRef(false)
  return (
    <DialogContent
      showCloseButton={false}
      aria-describedby={undefined}
      // Radix would select the text typed so far, and the next letter would replace it.
      onOpenAutoFocus={(event) => {
        event.preventDefault()
        if (event.target instanceof Element) focusAtEnd(event.target.querySelector('input'))
      }}
      // If another page was opened, the element that had the focus before has been removed. Without a focus, the next
      // Tab would start at the top of the window.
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
  /**
   * The selected row. Null until the user selects one, and after each change of the query: then it is the first row.
   */
  const [selected, setSelected] = useState<{ id: string | undefined; byKey: boolean } | null>(null)
  const { entries, pending } = useEntries(open, query, {
    toggleSidebar: onToggleSidebar,
    newSpace: onNewSpace,
  })
  const results = searchIndexItems(entries, query)
  const listId = useId()
  // Rows that load later may change its position.
  const found = results.findIndex(({ id }) => id === selected?.id)
  const at = Math.max(0, found)
  const select = (index: number, byKey: boolean) => setSelected({ id: results[index]?.id, byKey })

  const run = (entry: PaletteEntry | undefined) => {
    // While the dialog fades out, it still receives keys.
    if (!entry || !open) return
    onRun(entry)
    // The palette may be open over another dialog, such as the settings of the previous page.
    closeDialogs()
    minimizeSession()
    entry.run()
  }
  /** The query for which the user pressed Enter before there were any results. */
  const [submittedQuery, setSubmittedQuery] = useState<string | null>(null)
  const canRunFirst = submittedQuery === query && !pending
  const runFirst = useEffectEvent(() => run(results[at]))
  useEffect(() => {
    if (canRunFirst) runFirst()
  }, [canRunFirst])

  const handleKey = (event: KeyboardEvent) => {
    if (isComposing(event)) return
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      event.preventDefault()
      if (results.length > 0) select((at + step + results.length) % results.length, true)
    } else if (event.key === 'Enter' && results[at]) {
      event.preventDefault()
      run(results[at])
    } else if (event.key === 'Enter' && pending) setSubmittedQuery(query)
  }
  return (
    <div onKeyDown={handleKey}>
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
            setSelected(null)
          }}
          className="h-full min-w-0 flex-1 bg-transparent text-[17px]/6 outline-none max-md:placeholder:text-small"
        />
      </div>
      {/* On phones, the dialog is at the bottom of the window. The field would move if its height changed. */}
      <div className="max-md:h-[52dvh]">
        {results.length > 0 ? (
          <ResultList
            id={listId}
            query={query}
            entries={results}
            cursor={at}
            byKey={selected?.byKey ?? false}
            onCursor={(index) => select(index, false)}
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

/** The field may already contain text that was typed elsewhere, and the user continues after it. */
function focusAtEnd(input: HTMLInputElement | null) {
  input?.focus()
  input?.setSelectionRange(input.value.length, input.value.length)
}
