import { useEffect, useEffectEvent, useState } from 'react'
import { useShell } from '@/workspace/shell'

/** The full-width mode of a page. It collapses the sidebar, which is restored when the mode or the page is left. */
export function useFullWidth(): [fullWidth: boolean, toggle: () => void] {
  const { isSidebarCollapsed, setSidebarCollapsed } = useShell()
  const [before, setBefore] = useState<{ collapsed: boolean } | null>(null)
  const restore = () => {
    if (before) setSidebarCollapsed(before.collapsed)
  }
  const leavePage = useEffectEvent(restore)
  useEffect(() => () => leavePage(), [])

  const toggle = () => {
    restore()
    setBefore(before ? null : { collapsed: isSidebarCollapsed() })
    if (!before) setSidebarCollapsed(true)
  }
  return [before !== null, toggle]
}
