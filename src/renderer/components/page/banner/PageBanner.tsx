import { Check, ImageIcon, MoveVertical } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { Horizon } from '@/components/ui/scenery/Horizon'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import type { SunPlace } from '@/components/ui/scenery/sunPlace'
import { cx } from '@/lib/cx'
import { defaultBannerFor, resolveBanner, storeBannerImage } from '@/workspace/banners'
import { useCanEdit } from '@/workspace/focusMode'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { BannerSetting } from '@/workspace/types'
import { BannerPicker } from './BannerPicker'
import { BannerImage } from './BannerImage'
import { bannerButtonStyles } from './bannerStyles'
import { useImageUpload } from '../useImageUpload'
import { usePageKeys } from '../usePageKeys'

interface PageBannerProps {
  /** The id of the page, or of something else that has a banner, such as a note. */
  pageId: string
  banner: BannerSetting | undefined
  /** The page type, whose default gradient shows until a banner is chosen. */
  typeId?: string | null | undefined
  sun?: SunPlace | undefined
  topLeft?: ReactNode
  topRight?: ReactNode
  bottomLeft?: ReactNode
  /** By default it depends on focus mode. */
  editable?: boolean | undefined
  /** Saves a new banner. By default it is stored with the page. */
  onBannerChange?: ((setting: BannerSetting) => void) | undefined
}

const KEY_STEP = 0.05

/** The gradient or image at the top of a page, with buttons to change it. */
export function PageBanner({
  pageId,
  banner,
  typeId,
  sun,
  topLeft,
  topRight,
  bottomLeft,
  editable,
  onBannerChange,
}: PageBannerProps) {
  const { setPageBanner } = useSpaces()
  const canEdit = useCanEdit()
  const change = onBannerChange ?? ((setting: BannerSetting) => setPageBanner(pageId, setting))

  // When one image replaces another, the setting stays the same, so the new image is kept here.
  const [uploaded, setUploaded] = useState<{ owner: string; src: string } | null>(null)
  /** The position of the image while the user is moving it, or else null. */
  const [draftPosY, setDraftPosY] = useState<number | null>(null)
  const picture = useImageUpload(async (picked) => {
    setUploaded({ owner: pageId, src: await storeBannerImage(pageId, picked) })
    change({ type: 'image', posY: 0.5 })
  })

  const resolved = resolveBanner(pageId, banner, typeId)
  const image = resolved.type === 'image' ? resolved : null
  const src = image && uploaded?.owner === pageId ? uploaded.src : image?.src
  const moving = draftPosY !== null && src !== undefined

  const startMoving = () => setDraftPosY(image?.posY ?? 0.5)
  const savePosition = () => {
    if (draftPosY !== null) change({ type: 'image', posY: draftPosY })
    setDraftPosY(null)
  }
  usePageKeys((event) => {
    if (!moving) return
    if (event.key === 'Escape') setDraftPosY(null)
    // The image moves in the direction of the arrow, as if it were dragged.
    const step = { ArrowUp: KEY_STEP, ArrowDown: -KEY_STEP }[event.key]
    if (!step) return
    event.preventDefault()
    setDraftPosY((now) => Math.min(1, Math.max(0, (now ?? 0) + step)))
  })

  return (
    <div
      data-banner={resolved.type}
      className="group/banner relative h-38 w-full shrink-0 overflow-hidden max-md:h-28"
    >
      {src !== undefined ? (
        <BannerImage
          src={src}
          posY={draftPosY ?? image?.posY ?? 0.5}
          onMove={moving ? setDraftPosY : undefined}
        />
      ) : (
        resolved.type === 'gradient' && (
          <>
            <Horizon gradient={resolved.css} sun={sun} />
            <div className="pointer-events-none absolute inset-0 dark:bg-[rgb(23_23_23/0.12)]" />
          </>
        )
      )}

      <div
        className={cx(
          'pointer-events-none absolute inset-x-4 top-3.5 flex items-start justify-between gap-3 *:pointer-events-auto md:inset-x-6',
          // A phone has no room for these and the buttons below.
          moving && 'max-md:hidden',
        )}
      >
        <div className="min-w-0">{topLeft}</div>
        <div className="shrink-0">{topRight}</div>
      </div>
      {bottomLeft && <div className="absolute bottom-3.5 left-4 md:left-6">{bottomLeft}</div>}

      {(editable ?? canEdit) && (
        <div
          className={cx(
            'absolute right-4 bottom-3.5 flex flex-wrap items-center justify-end gap-2 transition-opacity max-md:left-4 md:right-6',
            // A tap counts as hovering. It must not press a button that was still invisible.
            !moving &&
              'pointer-events-none opacity-0 has-focus-visible:pointer-events-auto has-focus-visible:opacity-100 has-data-[state=open]:pointer-events-auto has-data-[state=open]:opacity-100 [[data-banner]:hover>&]:pointer-events-auto [[data-banner]:hover>&]:opacity-100',
          )}
        >
          {moving && (
            <>
              <span className={bannerButtonStyles}>Drag the image to reposition</span>
              <button type="button" className={bannerButtonStyles} onClick={() => setDraftPosY(null)}>
                Cancel
              </button>
            </>
          )}
          {/* One button for both actions, so that it keeps the focus. */}
          {image && (
            <button
              type="button"
              className={bannerButtonStyles}
              onClick={moving ? savePosition : startMoving}
            >
              {moving ? <Check /> : <MoveVertical />}
              {moving ? 'Save position' : 'Reposition'}
            </button>
          )}
          {!moving && (
            <Popover>
              <PopoverTrigger className={bannerButtonStyles}>
                <ImageIcon />
                Change banner
              </PopoverTrigger>
              <PopoverContent align="end" className="w-100 max-w-[calc(100vw-1rem)] p-3.5">
                <BannerPicker
                  activeId={banner?.type === 'gradient' ? banner.id : null}
                  hasImage={image !== null}
                  error={picture.error}
                  onPickGradient={(id) => change({ type: 'gradient', id })}
                  onUpload={picture.pick}
                  onRemove={() => change(defaultBannerFor(typeId))}
                />
              </PopoverContent>
            </Popover>
          )}
          {picture.input}
        </div>
      )}
    </div>
  )
}
