import { useState } from 'react'
import { DEFAULT_SECTION, SETTINGS_SECTIONS } from './sections'
import { SettingsShell } from './SettingsShell'

/** The section to open. It is a new object each time, so that the same section can be requested again. */
export interface AskedSection {
  id: string | undefined
}

interface SettingsDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  asked: AskedSection
}

/** The app settings. They remember the active section until the window closes. */
export function SettingsDialog({ open, onOpenChange, asked }: SettingsDialogProps) {
  const [section, setSection] = useState(DEFAULT_SECTION)
  const [answered, setAnswered] = useState<AskedSection | null>(null)
  if (asked !== answered) {
    setAnswered(asked)
    if (SETTINGS_SECTIONS.some(({ id }) => id === asked.id)) setSection(asked.id ?? DEFAULT_SECTION)
  }
  return (
    <SettingsShell
      open={open}
      onOpenChange={onOpenChange}
      section={section}
      onSection={setSection}
      sections={SETTINGS_SECTIONS}
      railTitle="Settings"
      description="Preferences for the whole app."
    />
  )
}
