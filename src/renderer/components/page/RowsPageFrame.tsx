import type { ReactNode } from 'react'
import type { RecordRow } from '@/workspace/records/types'
import type { Space } from '@/workspace/types'
import { BareTableHeader } from './BareTableHeader'
import { Breadcrumbs } from './Breadcrumbs'
import { PageDetailsButton } from './PageDetailsButton'
import { PageShell } from './PageShell'
import { PageTitle } from './PageTitle'
import { ErrorState } from './states'
import type { RowsPage } from './useRowsPage'

interface RowsPageFrameProps<Row extends RecordRow> {
  rows: RowsPage<Row>
  space: Space
  /** Shows only the table, for a tab of its own. */
  bare?: boolean | undefined
  /** A heading for screen readers that replaces the page's visible title. */
  heading?: string | undefined
  /** Shown at the end of the title's row, or of the bare table's header. */
  aside?: ReactNode
  children: ReactNode
}

/** The frame of a page with rows: its title, menu and dialogs. */
export function RowsPageFrame<Row extends RecordRow>({
  rows,
  space,
  bare = false,
  heading,
  aside,
  children,
}: RowsPageFrameProps<Row>) {
  const { page } = rows
  return (
    <>
      {bare ? (
        <PageShell width="full" pageId={page.id}>
          <BareTableHeader page={page} space={space}>
            {aside}
          </BareTableHeader>
          {children}
        </PageShell>
      ) : (
        <PageShell
          width={rows.fullWidth ? 'full' : 'wide'}
          heading={heading}
          bannerFor={page}
          breadcrumbs={<Breadcrumbs space={space} page={page} />}
          bannerActions={<PageDetailsButton page={page} history={rows.history} data={rows.data} />}
        >
          {heading === undefined && <PageTitle page={page} space={space} aside={aside} />}
          {children}
        </PageShell>
      )}
      {rows.dialogs}
    </>
  )
}

interface RowsBodyProps<Row extends RecordRow> {
  rows: RowsPage<Row>
  skeleton: ReactNode
  /** Shown while there are no rows. */
  empty?: ReactNode
  children: ReactNode
}

/** Shows the rows, or an error, the skeleton or `empty` instead. */
export function RowsBody<Row extends RecordRow>({ rows, skeleton, empty, children }: RowsBodyProps<Row>) {
  if (rows.state === 'failed') return <ErrorState error={rows.error} onRetry={rows.retry} />
  if (rows.state === 'loading') return skeleton
  return rows.all.length === 0 && empty ? empty : children
}
