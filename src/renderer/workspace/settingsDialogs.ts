import { createContext, useContext } from 'react'

interface SettingsDialogControls {
  /** Opens the app settings at a section, or where they were left. */
  openSettings: (section?: string) => void
  close: () => void
}

export interface PageSettingsDialogControls {
  /** Opens one page's settings, at a section if it has that one. Answers false without a page id. */
  openPageSettings: (pageId: string | null | undefined, section?: string) => boolean
  close: () => void
}

export const SettingsDialogContext = createContext<SettingsDialogControls | null>(null)
export const PageSettingsDialogContext = createContext<PageSettingsDialogControls | null>(null)

export function useSettingsDialog(): SettingsDialogControls {
  const controls = useContext(SettingsDialogContext)
  if (!controls) throw new Error('useSettingsDialog must be used inside SettingsDialogProvider')
  return controls
}

export function usePageSettingsDialog(): PageSettingsDialogControls {
  const controls = useContext(PageSettingsDialogContext)
  if (!controls) throw new Error('usePageSettingsDialog must be used inside PageSettingsDialogProvider')
  return controls
}
