import { useState } from 'react'
import { useTabId } from '@/workspace/tabState'

/**
 * Whether the search field stands open, in the tab where it was opened. A search that the tab has kept is in sight, or
 * rows would be missing for no reason.
 */
export function useSearching(query: string): [searching: boolean, setSearching: (open: boolean) => void] {
  const tabId = useTabId()
  const [openIn, setOpenIn] = useState<string | null>(null)
  const searching = openIn === tabId
  if (query && !searching) setOpenIn(tabId)
  return [searching, (open) => setOpenIn(open ? tabId : null)]
}
