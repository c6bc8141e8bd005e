/*
 * Frames a panel as a section labelled with its title, with a heading, an optional aside and the
 * children below.
 */
import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'

interface CardProps {
  title: string
  /** Shown at the end of the title line. */
  aside?: ReactNode
  className?: string | undefined
  children: ReactNode
}

export function Card({ title, aside, className, children }: CardProps) {
  return (
    <section
      aria-label={title}
      className={cx(
        '@container flex min-w-0 flex-col rounded-card border border-border bg-card p-5 shadow-card',
        className,
      )}
    >
      <header className="mb-3 flex items-center justify-between gap-3">
        <h2 className="font-display text-card">{title}</h2>
        {aside}
      </header>
      {children}
    </section>
  )
}
