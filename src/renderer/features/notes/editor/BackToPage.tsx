import { ArrowLeft, Lock } from 'lucide-react'
import { bannerButtonStyles, bannerItemStyles } from '@/components/page/banner/bannerStyles'
import { cx } from '@/lib/cx'
import { pageRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Page } from '@/workspace/types'

/** The button that leads from a note back to its page: on the cover or, if there is none, beside the breadcrumbs. */
export function BackToPage({ page }: { page: Page }) {
  const { openPath } = useTabs()
  return (
    <div className="flex items-center gap-2">
      {page.locked && (
        <span
          role="status"
          title="This page is locked — unlock it from the page's ⋯ menu."
          className={cx(bannerItemStyles, 'flex items-center gap-1.5 px-2.5')}
        >
          <Lock className="size-3.5" />
          Locked
        </span>
      )}
      <button type="button" onClick={() => openPath(pageRoute(page.id))} className={bannerButtonStyles}>
        <ArrowLeft />
        {page.name}
      </button>
    </div>
  )
}
