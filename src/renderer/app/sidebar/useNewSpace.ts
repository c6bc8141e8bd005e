import { useState } from 'react'
import { catchKeys, takeKeys } from '@/lib/input/earlyKeys'
import { noteWriting } from '@/lib/input/noteWriting'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'

export interface NewSpace {
  busy: boolean
  add: () => Promise<void>
  /** Just made, and asked for its name. */
  id: string | undefined
  /** Called when the field for the name shows. */
  onNaming: () => void
}

/** Makes spaces, wherever that is asked for; `show` brings the sidebar, which asks for the name. */
export function useNewSpace(show: () => void): NewSpace {
  const { addSpace } = useSpaces()
  const [id, setId] = useState<string>()
  const [busy, setBusy] = useState(false)
  const add = async () => {
    if (busy) return
    const isWriting = noteWriting()
    setBusy(true)
    catchKeys('name')
    const made = await addSpace('New space')
    setBusy(false)
    // Whoever writes somewhere else by now goes on there.
    if (isWriting() || !made) {
      takeKeys('name')
      return
    }
    show()
    setId(made.id)
  }
  return { busy, add, id, onNaming: () => setId(undefined) }
}
