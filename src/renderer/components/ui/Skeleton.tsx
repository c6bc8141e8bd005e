import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/** A block in the shape of something that is on its way. */
export function Skeleton({ className, ...props }: ComponentProps<'div'>) {
  return <div {...props} className={cx('skeleton rounded-control', className)} />
}
