import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'
import { useMediaQuery } from '@/lib/useMediaQuery'

/** Whether the list and the details are side by side. The width is that of the breakpoint "lg" in class names. */
export const useTwoColumns = () => useMediaQuery('(min-width: 1024px)')

interface TripsColumnsProps {
  list: ReactNode
  detail: ReactNode
  /** Whether a trip is open. If there is only one column, its details replace the list. */
  open?: boolean | undefined
}

export function TripsColumns({ list, detail, open = false }: TripsColumnsProps) {
  return (
    <div className="lg:flex lg:items-start lg:gap-5">
      <div
        className={cx(
          'lg:sticky lg:top-4.5 lg:flex lg:max-h-[calc(100dvh-62px)] lg:w-[clamp(17.5rem,27%,20rem)] lg:shrink-0 lg:flex-col',
          open && 'max-lg:hidden',
        )}
      >
        {list}
      </div>
      <div className={cx('min-w-0 flex-1', !open && 'max-lg:hidden')}>{detail}</div>
    </div>
  )
}
