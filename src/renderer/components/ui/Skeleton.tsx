import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/** A placeholder in the shape of something that is still loading. */
export function Skeleton({ className, ...props }: ComponentProps<'div'>) {
  return <div {...props} className={cx('skeleton rounded-control', className)} />
}
