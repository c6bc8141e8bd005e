/*
 * Puts samples under a title that is both the visible heading and the accessible name of the
 * section; `className` is added after the default column layout.
 */
import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'

interface SpecimenProps {
  title: string
  children: ReactNode
  className?: string | undefined
}

export function Specimen({ title, children, className }: SpecimenProps) {
  return (
    <section aria-label={title} className="min-w-0">
      <h2 className="pb-3 text-label font-medium text-muted-foreground">{title}</h2>
      <div className={cx('flex flex-col gap-2.5', className)}>{children}</div>
    </section>
  )
}
