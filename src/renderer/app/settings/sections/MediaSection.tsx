/*
 * Lists the audio files that the platform's media library remembers and lets the user drop
 * entries. The list is read once on mount and again after each removal, so the library stays the
 * only source of what is shown.
 */
import { mediaLibrary, type MediaEntry } from '@platform'
import { Music, Trash2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { IconButton } from '@/components/ui/IconButton'
import { Row, Section } from '@/components/ui/settings/settingsForm'

/**
 * On a platform without a media library this gives an empty list, so callers need no check of
 * their own.
 */
const readList = async (): Promise<readonly MediaEntry[]> => (await mediaLibrary?.list()) ?? []

/** The audio files whose paths the host remembers. */
export function MediaSection() {
  // Null means that the list is still being read, and an empty array that there is nothing to
  // show. Without a library there is nothing to wait for, so the state starts empty.
  const [files, setFiles] = useState<readonly MediaEntry[] | null>(mediaLibrary ? null : [])
  useEffect(() => void readList().then(setFiles, console.error), [])

  const forget = async (id: string) => {
    // The removal has to finish before the list is read again, or the old entry could still be in
    // it. Reading again also refreshes the `missing` marks of the other files.
    await mediaLibrary?.forget(id)
    setFiles(await readList())
  }

  return (
    <Section
      title="Audio files"
      description="Files you picked for a Focus session. Nuvra remembers where each one is so it can play it again; forgetting an entry only drops that memory — the file itself is never touched."
    >
      {!files?.length && (
        <p className="pt-2 text-small text-muted-foreground">
          {files ? 'None. Files picked on a Focus page appear here.' : 'Reading…'}
        </p>
      )}
      {files?.map(({ id, name, missing }) => (
        <Row
          key={id}
          label={
            <span className="flex items-center gap-2.5">
              <Music className="size-4 shrink-0 text-muted-foreground" />
              <span className="min-w-0 break-words">{name}</span>
              {missing && <span className="shrink-0 text-small text-muted-foreground">not found</span>}
            </span>
          }
        >
          <IconButton label={`Forget ${name}`} onClick={() => void forget(id)}>
            <Trash2 />
          </IconButton>
        </Row>
      ))}
    </Section>
  )
}
