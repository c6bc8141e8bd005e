import type { ReactElement } from 'react'
import { BannerPicker } from '@/components/page/banner/BannerPicker'
import { useImageUpload } from '@/components/page/useImageUpload'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { clearBannerImage, sessionOwner, storeBannerImage } from '@/workspace/banners'
import { DEFAULT_BACKGROUND, useFocusSettings } from './settings'

interface BackgroundChoiceProps {
  pageId: string
  /** The button that opens the picker. */
  children: ReactElement
  align?: 'start' | 'end' | undefined
  className?: string | undefined
}

/** Lets the user choose the background for the sessions of a page. */
export function BackgroundChoice({ pageId, children, align, className }: BackgroundChoiceProps) {
  const { settings, update } = useFocusSettings(pageId)
  const { background } = settings
  const owner = sessionOwner(pageId)
  const image = useImageUpload(async (picked) => {
    await storeBannerImage(owner, picked)
    update({ background: { type: 'image', posY: 0.5 } })
  })
  return (
    <>
      <Popover>
        <PopoverTrigger asChild>{children}</PopoverTrigger>
        <PopoverContent align={align} className={cx('w-100 max-w-[calc(100vw-1rem)] p-3.5', className)}>
          <BannerPicker
            activeId={background.type === 'gradient' ? background.id : null}
            hasImage={background.type === 'image'}
            error={image.error}
            onPickGradient={(id) => update({ background: { type: 'gradient', id } })}
            onUpload={image.pick}
            onRemove={() => {
              clearBannerImage(owner)
              update({ background: DEFAULT_BACKGROUND })
            }}
          />
        </PopoverContent>
      </Popover>
      {image.input}
    </>
  )
}
