import { Breadcrumbs } from '@/components/page/Breadcrumbs'
import { PageDetailsButton } from '@/components/page/PageDetailsButton'
import { PageShell } from '@/components/page/PageShell'
import { PageTitle } from '@/components/page/PageTitle'
import { EmptyState } from '@/components/page/states'
import { pageType } from '@/workspace/pageTypes'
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
      <EmptyState
        icon={pageType(page.typeId)?.icon}
        title="Coming later"
        description="This version of Nuvra cannot open this page yet. Nothing on it is lost."
      />
    </PageShell>
  )
}
