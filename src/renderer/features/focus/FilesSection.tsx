import { mediaLibrary } from '@platform'
import { FolderOpen, Music, Trash2 } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import type { PageSectionProps } from '@/components/page/settings/settingsSection'
import { Button } from '@/components/ui/Button'
import { IconButton } from '@/components/ui/IconButton'
import { Section } from '@/components/ui/settings/settingsForm'
import { useFocusSettings } from './settings'

/** The audio files of the page. Only the host knows their paths; here they have only ids and names. */
export function FilesSection({ page }: PageSectionProps) {
  const { settings, update } = useFocusSettings(page.id)
  const { library } = settings
  // The list may have changed while the host was checking the files.
  const removeFromList = (ids: readonly string[]) =>
    update((now) => ({ ...now, library: now.library.filter(({ id }) => !ids.includes(id)) }))

  const removeMissing = useEffectEvent(async () => {
    const ids = library.map(({ id }) => id)
    const found = ids.length > 0 && (await mediaLibrary?.verify(ids))
    const missing = found ? ids.filter((id) => !found.includes(id)) : []
    if (missing.length > 0) removeFromList(missing)
  })
  useEffect(() => {
    removeMissing().catch(() => undefined)
  }, [library.length])

  const add = async () => {
    const picked = (await mediaLibrary?.pick()) ?? []
    if (picked.length === 0) return
    update((now) => {
      const known = new Set(now.library.map(({ id }) => id))
      const library = [...now.library, ...picked.filter(({ id }) => !known.has(id))]
      // The first files are also turned on as the sound of the sessions.
      return { ...now, library, sound: known.size === 0 ? 'library' : now.sound }
    })
  }
  const remove = async (id: string) => {
    await mediaLibrary?.forget(id).catch(() => false)
    removeFromList([id])
  }

  return (
    <Section description="Audio Nuvra plays itself while a session runs. Pick these once; the files stay where they are and are never copied or uploaded.">
      <div className="flex items-center justify-between py-2">
        <h4 className="font-medium">
          Your files
          {library.length > 0 && <span className="ml-2 text-muted-foreground">{library.length}</span>}
        </h4>
        <Button variant="secondary" size="sm" onClick={() => void add()}>
          <FolderOpen />
          Add files
        </Button>
      </div>
      {library.length === 0 ? (
        <p className="py-2 text-small text-muted-foreground">
          Nothing added yet. Choose “My files” under Sound to play them during a session.
        </p>
      ) : (
        <ul>
          {library.map(({ id, name }) => (
            <li key={id} className="flex items-center gap-2.5 border-t border-border py-1.5">
              <Music className="size-4 shrink-0 text-muted-foreground" />
              <span title={name} className="min-w-0 flex-1 truncate">
                {name}
              </span>
              <IconButton size="sm" danger label={`Remove ${name}`} onClick={() => void remove(id)}>
                <Trash2 className="size-3.5" />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      <p className="border-t border-border pt-3 text-label text-muted-foreground">
        Removing a file here only takes it off this list. Nothing on your disk is touched — and Nuvra stops
        being able to read it.
      </p>
    </Section>
  )
}
