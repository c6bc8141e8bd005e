/*
 * Turns a target, which is only a page id and perhaps a section, into an open settings dialog. The
 * page is looked up in the loaded spaces, its type decides which sections are loaded, and both go
 * to the shared shell. Until page and sections are there, nothing is rendered, and a later render
 * completes the request.
 */
import { useEffect, useState } from 'react'
import type { PageSettingsSection } from '@/components/page/settings/settingsSection'
import { SettingsPageId } from '@/components/ui/settings/listEditing'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { featureOf } from '../features'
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

/** The settings of one page. If the page has not loaded yet, the dialog opens as soon as it has. */
export function PageSettingsDialog({ target, onSection, onClose }: PageSettingsDialogProps) {
  const { resolvePage } = useSpaces()
  const entry = target && resolvePage(target.pageId)
  const sections = useSections(entry?.page.typeId)
  if (!entry || !sections) return null
  const { page, space } = entry
  return (
    <SettingsPageId key={page.id} value={page.id}>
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
    </SettingsPageId>
  )
}

/** Returns undefined until the code has loaded, and for a page type without settings. */
function useSections(typeId: string | undefined): readonly PageSettingsSection[] | undefined {
  // The type is kept beside its sections, so that a render can tell whose sections these are.
  const [loaded, setLoaded] = useState<{ typeId: string; sections: readonly PageSettingsSection[] }>()
  useEffect(() => {
    if (typeId === undefined) return
    featureOf(typeId)
      ?.settings?.()
      .then((sections) => setLoaded({ typeId, sections }), console.error)
  }, [typeId])
  // After a switch to a page of another type, the state still holds the sections of the previous
  // type. The comparison hides them until the new ones arrive.
  return loaded?.typeId === typeId ? loaded?.sections : undefined
}
