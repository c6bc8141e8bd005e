import { SearchX, Sparkles, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { cx } from '@/lib/cx'
import type { Icon } from '@/lib/menu'
import { errorMessage } from '@/lib/server/api'
import { useCanCreate } from '@/workspace/focusMode'

interface EmptyStateProps {
  icon?: Icon | undefined
  title: string
  description?: string | undefined
  /** Two buttons at most. */
  action?: ReactNode
  className?: string | undefined
}

export function EmptyState({ icon: Glyph, title, description, action, className }: EmptyStateProps) {
  return (
    <div
      className={cx(
        'flex flex-col items-center rounded-card border border-dashed border-border-strong px-6 py-10 text-center',
        className,
      )}
    >
      {Glyph && (
        <span className="mb-3 page-tile size-10">
          <Glyph className="size-5" />
        </span>
      )}
      <h2 className="font-display text-card">{title}</h2>
      {description && (
        <p className="mt-1 max-w-80 text-balance text-muted-foreground select-text">{description}</p>
      )}
      {action && <div className="mt-4 flex flex-wrap justify-center gap-2.5">{action}</div>}
    </div>
  )
}

interface FirstRowsProps extends Omit<EmptyStateProps, 'action' | 'className'> {
  locked: boolean
  addLabel: string
  onAdd: () => void
  fillLabel?: string | undefined
  onFill: () => void
}

/** Shown on a page without rows, with buttons to add the first one or to fill in example data. */
export function FirstRows({
  locked,
  addLabel,
  onAdd,
  fillLabel = 'Fill with example data',
  onFill,
  ...state
}: FirstRowsProps) {
  const canCreate = useCanCreate()
  return (
    <EmptyState
      {...state}
      action={
        canCreate && (
          <>
            <Button size="sm" disabled={locked} onClick={onAdd}>
              {addLabel}
            </Button>
            <Button variant="secondary" size="sm" disabled={locked} onClick={onFill}>
              <Sparkles />
              {fillLabel}
            </Button>
          </>
        )
      }
    />
  )
}

interface NothingMatchesProps {
  /** For example "No task matches the current search and filters." */
  description: string
  onClear: () => void
}

/** Shown when the search and the filters hide all rows. It has no border, since it is inside a table or grid. */
export function NothingMatches({ description, onClear }: NothingMatchesProps) {
  return (
    // Screen readers announce it, since the focus is still in the search field.
    <div role="status">
      <EmptyState
        icon={SearchX}
        title="Nothing matches"
        description={description}
        className="border-none"
        action={
          <Button variant="secondary" size="sm" onClick={onClear}>
            Clear filters
          </Button>
        }
      />
    </div>
  )
}

/** The part of a query for rows that cards need. */
export interface RowsQuery<Data = unknown> {
  data: Data | undefined
  isError: boolean
  refetch: () => unknown
}

/** Shown in a card whose rows could not be loaded. */
export const LoadFailed = ({ children, onRetry }: { children: string; onRetry: () => unknown }) => (
  <div role="alert" className="m-auto flex flex-col items-center gap-3 px-4 py-3 text-center">
    <p className="text-balance text-muted-foreground">{children}</p>
    <Button variant="secondary" size="sm" onClick={() => onRetry()}>
      Try again
    </Button>
  </div>
)

interface ErrorStateProps {
  error?: unknown
  onRetry?: (() => void) | undefined
}

export function ErrorState({ error, onRetry }: ErrorStateProps) {
  return (
    <div role="alert">
      <EmptyState
        icon={TriangleAlert}
        title="Could not load this page"
        description={errorMessage(error)}
        action={
          onRetry && (
            <Button variant="secondary" size="sm" onClick={onRetry}>
              Try again
            </Button>
          )
        }
      />
    </div>
  )
}
