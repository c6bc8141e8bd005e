import { useState } from 'react'
import { catchKeys, takeKeys } from '@/lib/input/earlyKeys'
import { watchForTyping } from '@/lib/input/watchForTyping'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'

export interface NewSpace {
  busy: boolean
  add: () => Promise<void>
  /** The id of a space that was just created, until the sidebar asks for its name. */
  id: string | undefined
  /** Called when the field for the name is shown. */
  onNaming: () => void
}

/** Creates spaces. `show` must make the sidebar visible, which asks for the name. */
export function useNewSpace(show: () => void): NewSpace {
  const { addSpace } = useSpaces()
  const [id, setId] = useState<string>()
  const [busy, setBusy] = useState(false)
  const add = async () => {
    if (busy) return
    const isWriting = watchForTyping()
    setBusy(true)
    catchKeys('name')
    const created = await addSpace('New space')
    setBusy(false)
    // If the user is typing somewhere else by now, the focus stays there.
    if (isWriting() || !created) {
      takeKeys('name')
      return
    }
    show()
    setId(created.id)
  }
  return { busy, add, id, onNaming: () => setId(undefined) }
}
