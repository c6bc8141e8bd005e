import { useState } from 'react'
import { DEFAULT_SECTION, SETTINGS_SECTIONS } from './sections'
import { SettingsShell } from './SettingsShell'

/** The section to open. It is a new object each time, so that the same section can be requested again. */
export interface SectionRequest {
  id: string | undefined
}

interface SettingsDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  request: SectionRequest
}

/** The app settings. They remember the active section until the window closes. */
export function SettingsDialog({ open, onOpenChange, request }: SettingsDialogProps) {
  const [section, setSection] = useState(DEFAULT_SECTION)
  const [handledRequest, setHandledRequest] = useState<SectionRequest | null>(null)
  if (request !== handledRequest) {
    setHandledRequest(request)
    if (SETTINGS_SECTIONS.some(({ id }) => id === request.id)) setSection(request.id ?? DEFAULT_SECTION)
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
