import { useState, type ReactNode } from 'react'
import { lazyLayer } from '@/lib/lazyPage'
import { SettingsDialogContext } from '@/workspace/settingsDialogs'
import type { AskedSection } from './SettingsDialog'

const SettingsDialog = lazyLayer(async () => (await import('./SettingsDialog')).SettingsDialog)

/** Lets every screen open the app settings. */
export function SettingsDialogProvider({ children }: { children?: ReactNode }) {
  const [open, setOpen] = useState(false)
  const [asked, setAsked] = useState<AskedSection>({ id: undefined })
  const openSettings = (id?: string) => {
    setAsked({ id })
    setOpen(true)
  }
  return (
    <SettingsDialogContext value={{ openSettings, close: () => setOpen(false) }}>
      {children}
      <SettingsDialog open={open} onOpenChange={setOpen} asked={asked} />
    </SettingsDialogContext>
  )
}
