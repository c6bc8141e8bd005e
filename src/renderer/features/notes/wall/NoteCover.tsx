import { BannerImage } from '@/components/page/banner/BannerImage'
import { Horizon } from '@/components/ui/scenery/Horizon'
import { coverSun } from '@/components/ui/scenery/sunPlace'
import { DEFAULT_BANNER, resolveBanner } from '@/workspace/banners'
import { coverOwner, type Note } from '../model'

interface NoteCoverProps {
  note: Pick<Note, 'id' | 'cover'>
  /** Determines where the sun stands. Unlike the id, the key stays the same when a new note is saved. */
  sunKey: string
}

export function NoteCover({ note, sunKey }: NoteCoverProps) {
  const cover = resolveBanner(coverOwner(note.id), note.cover ?? DEFAULT_BANNER)
  return (
    <div className="relative h-24 shrink-0 overflow-hidden rounded-t-[13px]">
      {cover.type === 'image' ? (
        <BannerImage src={cover.src} posY={cover.posY} />
      ) : (
        <Horizon size="cover" gradient={cover.css} sun={coverSun(sunKey)} />
      )}
    </div>
  )
}
