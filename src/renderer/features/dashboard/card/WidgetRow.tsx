import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'

interface WidgetRowProps {
  /** The side panel shows this row. */
  open?: boolean | undefined
  className?: string | undefined
  children: ReactNode
}

/** A row of a `WidgetList`, which sets its height. */
export const WidgetRow = ({ open = false, className, children }: WidgetRowProps) => (
  <div
    data-widget-row
    className={cx(
      'group flex h-full items-center gap-2.5 border-t border-border px-3 transition-colors',
      open ? 'bg-selected' : 'hover:bg-fill-1',
      className,
    )}
  >
    {children}
  </div>
)

/** The title of a row and its details: side by side, or below each other in a narrow card. */
export const RowLines = ({ children }: { children: ReactNode }) => (
  <div className="flex min-w-0 flex-1 items-center gap-3 group-data-narrow/card:flex-col group-data-narrow/card:items-stretch group-data-narrow/card:gap-0.5 group-data-narrow/card:[&_[data-pill]]:py-0">
    {children}
  </div>
)

interface RowTitleProps {
  icon?: ReactNode
  title: string
  /** Shown while the title is empty. */
  untitled?: string | undefined
  onOpen: () => void
  className?: string | undefined
}

/** The title of a row. A click opens the row. */
export const RowTitle = ({ icon, title, untitled = 'Untitled', onOpen, className }: RowTitleProps) => (
  <button
    type="button"
    onClick={onOpen}
    className={cx(
      'flex min-h-7 min-w-0 flex-1 items-center gap-2.5 rounded-check text-left text-row/4 focus-ring -outline-offset-1 group-data-narrow/card:min-h-5',
      !title.trim() && 'text-muted-foreground italic',
      className,
    )}
  >
    {icon}
    <span className="line-clamp-2">{title.trim() || untitled}</span>
  </button>
)
