import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { pageRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Page, Space } from '@/workspace/types'
import { LockedTag } from './PageTitle'

interface BareTableHeaderProps {
  page: Page
  space: Pick<Space, 'name'>
  /** Fills the rest of the row. */
  children?: ReactNode
}

/** The header of a table that is open in a tab of its own, with a link back to its page. */
export function BareTableHeader({ page, space, children }: BareTableHeaderProps) {
  const { openPath } = useTabs()
  return (
    <div className="mb-3 flex flex-wrap items-center gap-3">
      <Button
        variant="ghost"
        size="sm"
        className="-ml-2 max-w-full min-w-0 shrink px-2"
        onClick={() => openPath(pageRoute(page.id), { closeCurrent: true })}
      >
        <ArrowLeft />
        <span className="truncate">{`Back to ${space.name} / ${page.name}`}</span>
      </Button>
      {page.locked && <LockedTag title="This page is locked — unlock it from the page's ⋯ menu." />}
      {children && <div className="min-w-0 flex-1">{children}</div>}
    </div>
  )
}
