import { useRef, useState } from 'react'

/**
 * Lets the user pick an image. `store` saves it, or rejects with an error whose message is shown to the user. Render
 * `input` outside of popovers: it must stay mounted when they close.
 */
export function useImageUpload(store: (picked: File) => Promise<void>) {
  const [error, setError] = useState<string | null>(null)
  const chooser = useRef<HTMLInputElement>(null)

  const upload = async (picked: File) => {
    setError(null)
    try {
      await store(picked)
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
