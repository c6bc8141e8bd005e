import type { ReactNode } from 'react'
import type { SunPlace } from '@/components/ui/scenery/sunPlace'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { cx } from '@/lib/cx'
import { useAnnounceFocusPage } from '@/workspace/focusMode'
import type { BannerSetting } from '@/workspace/types'
import { PageBanner } from './banner/PageBanner'

const WIDTHS = { narrow: '48rem', wide: '72rem', full: '1800px', bleed: 'none' }
type PageWidth = keyof typeof WIDTHS

/** A page, or something else that has a banner, such as a note. */
interface BannerOwner {
  id: string
  banner?: BannerSetting | undefined
  typeId?: string | undefined
  /** A fixed position for the sun on the gradient. */
  sun?: SunPlace | undefined
}

interface PageShellProps {
  children?: ReactNode
  /** The heading for screen readers, where the page shows no title. */
  heading?: string | undefined
  className?: string | undefined
  width?: PageWidth | undefined
  /** Without an owner there is no banner and no header. */
  bannerFor?: BannerOwner | null | undefined
  /** Saves a new banner. By default it is stored with the page. */
  onBannerChange?: ((setting: BannerSetting) => void) | undefined
  bannerEditable?: boolean | undefined
  breadcrumbs?: ReactNode
  bannerActions?: ReactNode
  bannerFooter?: ReactNode
  /** The page on screen, for the exceptions of focus mode; by default the banner's owner. */
  pageId?: string | null | undefined
}

/** The frame of every page: the banner with breadcrumbs and buttons, and the column for the content. */
export function PageShell({
  children,
  heading,
  className,
  width = 'wide',
  bannerFor,
  onBannerChange,
  bannerEditable,
  breadcrumbs,
  bannerActions,
  bannerFooter,
  pageId,
}: PageShellProps) {
  const { showBanners } = useAppSettings().settings
  useAnnounceFocusPage(pageId === undefined ? bannerFor?.id : pageId)
  return (
    <>
      {heading && <h1 className="sr-only">{heading}</h1>}
      {bannerFor &&
        (showBanners ? (
          <PageBanner
            key={bannerFor.id}
            pageId={bannerFor.id}
            banner={bannerFor.banner}
            typeId={bannerFor.typeId}
            sun={bannerFor.sun}
            topLeft={breadcrumbs}
            topRight={bannerActions}
            bottomLeft={bannerFooter}
            editable={bannerEditable}
            onBannerChange={onBannerChange}
          />
        ) : (
          <div className="px-4 pt-3 md:px-6">
            <div className="flex min-h-7 items-center justify-between gap-3">
              <div className="min-w-0">{breadcrumbs}</div>
              <div className="shrink-0">{bannerActions}</div>
            </div>
            {bannerFooter && <div className="mt-2">{bannerFooter}</div>}
          </div>
        ))}
      <div
        className={cx('mx-auto w-full px-4 pt-4.5 pb-6 md:px-6', className)}
        style={{ maxWidth: WIDTHS[width] }}
      >
        {children}
      </div>
    </>
  )
}
