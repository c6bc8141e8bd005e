import { useEffect, useState } from 'react'
import { readMedia } from './photoStore'

interface MediaUrl {
  /** Null if the file is not on this device; undefined while it is being read. */
  url: string | null | undefined
  type: string
}

const UNREAD: MediaUrl = { url: undefined, type: '' }

/** An object URL for a stored photo or video. It is revoked when the component unmounts. */
export function useMediaUrl(id: string): MediaUrl {
  const [read, setRead] = useState<MediaUrl & { id: string }>()
  useEffect(() => {
    let current = true
    let url: string | null = null
    const show = (media: Blob | undefined) => {
      if (!current) return
      url = media ? URL.createObjectURL(media) : null
      setRead({ id, url, type: media?.type ?? '' })
    }
    readMedia(id).then(show, () => show(undefined))
    return () => {
      current = false
      if (url) URL.revokeObjectURL(url)
    }
  }, [id])
  return read?.id === id ? read : UNREAD
}
