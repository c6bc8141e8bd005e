/*
 * Holds whether the app settings are open and which section was requested last. `openSettings`
 * sets both, and the dialog decides what to do with the request. Closing keeps the request, so the
 * dialog does not take it for a new one.
 */
import { useState, type ReactNode } from 'react'
import { SettingsDialogContext } from '@/workspace/settingsDialogs'
import type { SectionRequest } from './SettingsDialog'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'

const SettingsDialog = lazyDialog(
  'The settings',
  async () => (await import('./SettingsDialog')).SettingsDialog,
)

/** Lets every screen open the app settings. */
export function SettingsDialogProvider({ children }: { children?: ReactNode }) {
  const [open, setOpen] = useState(false)
  const [request, setRequest] = useState<SectionRequest>({ id: undefined })
  const openSettings = (id?: string) => {
    // Without an id, the dialog stays at the section it showed last.
    setRequest({ id })
    setOpen(true)
  }
  return (
    <SettingsDialogContext value={{ openSettings, close: () => setOpen(false) }}>
      {children}
      <SettingsDialog open={open} onOpenChange={setOpen} request={request} />
    </SettingsDialogContext>
  )
}
