import { ImageOff } from 'lucide-react'
import { useState } from 'react'

interface PictureProps {
  url: string
  className?: string | undefined
}

/**
 * Some cameras use image formats that browsers cannot show. Such photos are stored all the same, and get a placeholder
 * here.
 */
export function Picture({ url, className }: PictureProps) {
  const [broken, setBroken] = useState(false)
  if (broken)
    return <ImageOff aria-label="Cannot be shown" className="mx-auto h-full w-5 text-muted-foreground" />
  return <img alt="" decoding="async" src={url} onError={() => setBroken(true)} className={className} />
}
