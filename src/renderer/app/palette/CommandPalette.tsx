import { useState } from 'react'
import { Dialog, DialogContent, DialogTitle } from '@/components/ui/dialog'
import { Input } from '@/components/ui/input'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'

export interface CommandPaletteProps {
  open: boolean
  /** What the search starts with. */
  initialQuery: string
  onOpenChange: (open: boolean) => void
  onToggleSidebar: () => void
}

/** For now it finds pages by name. */
export function CommandPalette({ open, initialQuery, onOpenChange }: CommandPaletteProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent showCloseButton={false} aria-describedby={undefined}>
        <DialogTitle className="sr-only">Search Nuvra</DialogTitle>
        <PageSearch initialQuery={initialQuery} onDone={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

function PageSearch({ initialQuery, onDone }: { initialQuery: string; onDone: () => void }) {
  const { spaces } = useSpaces()
  const { openPage } = useTabs()
  const [query, setQuery] = useState(initialQuery)
  const wanted = query.trim().toLowerCase()
  const pages = spaces
    .flatMap((space) => space.pages)
    .filter((page) => page.name.toLowerCase().includes(wanted))
  return (
    <>
      <Input aria-label="Search" value={query} onChange={(event) => setQuery(event.target.value)} />
      <ul className="max-h-80 overflow-y-auto pt-2">
        {pages.map((page) => (
          <li key={page.id}>
            <button
              type="button"
              className="h-9 w-full rounded-control px-3 text-left focus-ring hover:bg-fill-2"
              onClick={() => {
                openPage(page.id)
                onDone()
              }}
            >
              {page.name}
            </button>
          </li>
        ))}
      </ul>
    </>
  )
}
