import { Search } from 'lucide-react'
import type { SyntheticEvent } from 'react'
import { useShell } from '@/workspace/shell'

/** Looks like a search field, but opens the search dialog and passes on what the user types. */
export function HomeSearch() {
  const { openSearch } = useShell()
  const handOver = ({ currentTarget: { value } }: SyntheticEvent<HTMLInputElement>) => {
    if (value) openSearch(value)
  }
  return (
    <div className="relative">
      <Search
        aria-hidden
        className="pointer-events-none absolute top-1/2 left-4.5 size-[18px] -translate-y-1/2 text-muted-foreground"
      />
      <input
        type="text"
        aria-label="Search Nuvra"
        placeholder="What are you looking for?"
        onClick={() => openSearch()}
        onInput={(event) => {
          // Opening the search now would interrupt the composition of a word.
          if (!event.nativeEvent.isComposing) handOver(event)
        }}
        onCompositionEnd={handOver}
        // Not cleared before the search has taken the focus: until then, each letter passes on the whole text typed so
        // far.
        onBlur={(event) => (event.currentTarget.value = '')}
        className="h-13 w-full rounded-card border border-border-strong bg-card pr-4 pl-12 text-[16px]/6 shadow-menu focus-ring-field"
      />
    </div>
  )
}
