import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { PAGE_SETTINGS_SECTIONS } from './pageSections'
import { SettingsShell } from './SettingsShell'

export interface PageSettingsTarget {
  pageId: string
  section?: string | undefined
}

interface PageSettingsDialogProps {
  target: PageSettingsTarget | null
  onSection: (section: string) => void
  onClose: () => void
}

/** The settings of one page. A page that has not arrived yet opens them as soon as it has. */
export function PageSettingsDialog({ target, onSection, onClose }: PageSettingsDialogProps) {
  const { resolvePage } = useSpaces()
  const entry = target && resolvePage(target.pageId)
  if (!entry) return null
  const { page, space } = entry
  const sections = PAGE_SETTINGS_SECTIONS[page.typeId]
  if (!sections?.length) return null
  return (
    <SettingsShell
      open
      onOpenChange={onClose}
      sections={sections}
      section={target.section}
      onSection={onSection}
      railTitle="Page settings"
      eyebrow={`${space.name} / ${page.name}`}
      description="Settings for this page only."
      sectionProps={{ page, space }}
    />
  )
}
