import { useState, type ReactNode } from 'react'
import { useWarmUp } from '@/lib/lazyPage'
import { SettingsDialogContext } from '@/workspace/settingsDialogs'
import { DEFAULT_SECTION, loadSections, SETTINGS_SECTIONS } from './sections'
import { SettingsShell } from './SettingsShell'

/** Lets every screen open the app settings, which remember their section until the window closes. */
export function SettingsDialogProvider({ children }: { children?: ReactNode }) {
  const [open, setOpen] = useState(false)
  const [section, setSection] = useState(DEFAULT_SECTION)
  useWarmUp(loadSections)

  const openSettings = (wanted?: string) => {
    if (SETTINGS_SECTIONS.some(({ id }) => id === wanted)) setSection(wanted ?? DEFAULT_SECTION)
    setOpen(true)
  }
  return (
    <SettingsDialogContext value={{ openSettings, close: () => setOpen(false) }}>
      {children}
      <SettingsDialog open={open} onOpenChange={setOpen} section={section} onSection={setSection} />
    </SettingsDialogContext>
  )
}

interface SettingsDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  section: string
  onSection: (id: string) => void
}

export function SettingsDialog(props: SettingsDialogProps) {
  return (
    <SettingsShell
      {...props}
      sections={SETTINGS_SECTIONS}
      railTitle="Settings"
      description="Preferences for the whole app."
    />
  )
}
