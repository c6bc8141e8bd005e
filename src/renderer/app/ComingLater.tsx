import type { ReactNode } from 'react'
import { Breadcrumbs } from '@/components/page/Breadcrumbs'
import { PageDetailsButton } from '@/components/page/PageDetailsButton'
import { PageShell } from '@/components/page/PageShell'
import { PageTitle } from '@/components/page/PageTitle'
import { EmptyState } from '@/components/page/states'
import type { Icon } from '@/lib/menu'
import { pageType, QUICK_CAPTURE } from '@/workspace/pageTypes'
import type { PageProps } from '@/workspace/types'

/** Stands in for a page of a type that is not built yet; the page itself can already be named, moved and dressed. */
export function ComingLater({ page, space }: PageProps) {
  return (
    <PageShell
      bannerFor={page}
      breadcrumbs={<Breadcrumbs space={space} page={page} />}
      bannerActions={<PageDetailsButton page={page} />}
    >
      <PageTitle page={page} space={space} />
      <NotYet icon={pageType(page.typeId)?.icon}>
        This version of Nuvra cannot open this page yet. Nothing on it is lost.
      </NotYet>
    </PageShell>
  )
}

export function CapturesComingLater() {
  return (
    <PageShell>
      <h1 className="mb-4 font-display text-page">{QUICK_CAPTURE.label}</h1>
      <NotYet icon={QUICK_CAPTURE.icon}>This version of Nuvra cannot open this screen yet.</NotYet>
    </PageShell>
  )
}

function NotYet({ icon, children }: { icon: Icon | undefined; children: string }): ReactNode {
  return <EmptyState icon={icon} title="Coming later" description={children} />
}
