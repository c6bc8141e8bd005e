import { createContext, useContext } from 'react'

interface SettingsDialogControls {
  /** Opens the app settings at a section; without one, at the section that was open last. */
  openSettings: (section?: string) => void
  close: () => void
}

export interface PageSettingsDialogControls {
  /** Opens the settings of a page, at a section if the page has it. Returns false without a page id. */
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
