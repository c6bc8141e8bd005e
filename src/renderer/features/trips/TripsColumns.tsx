import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'
import { useMediaQuery } from '@/lib/useMediaQuery'

/** Whether list and details stand side by side; the stylesheets know it as "lg". */
export const useTwoColumns = () => useMediaQuery('(min-width: 1024px)')

interface TripsColumnsProps {
  list: ReactNode
  detail: ReactNode
  /** A trip is open. Where there is room for one column only, its details take the place of the list. */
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
