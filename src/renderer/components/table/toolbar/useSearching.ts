import { useState } from 'react'
import { useTabId } from '@/workspace/tabState'

/**
 * Whether the search field is open in the current tab. It is always open while there is a query, or rows would be
 * missing without a visible reason.
 */
export function useSearching(query: string): [searching: boolean, setSearching: (open: boolean) => void] {
  const tabId = useTabId()
  const [openIn, setOpenIn] = useState<string | null>(null)
  const searching = openIn === tabId
  if (query && !searching) setOpenIn(tabId)
  return [searching, (open) => setOpenIn(open ? tabId : null)]
}
