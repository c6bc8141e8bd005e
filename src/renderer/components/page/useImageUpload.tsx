import { useRef, useState } from 'react'
import { storeBannerImage } from '@/workspace/banners'

/** Lets the user pick a picture and keeps it for its owner. `input` belongs into the tree, outside of what may close. */
export function useImageUpload(ownerId: string, onStored: (src: string) => void) {
  const [error, setError] = useState<string | null>(null)
  const chooser = useRef<HTMLInputElement>(null)

  const upload = async (picked: File) => {
    setError(null)
    try {
      onStored(await storeBannerImage(ownerId, picked))
    } catch (reason) {
      setError(reason instanceof Error ? reason.message : 'That image could not be read.')
    }
  }

  return {
    error,
    pick: () => chooser.current?.click(),
    input: (
      <input
        ref={chooser}
        type="file"
        accept="image/*"
        hidden
        onChange={({ target }) => {
          const picked = target.files?.[0]
          if (picked) void upload(picked)
          target.value = ''
        }}
      />
    ),
  }
}
