import type { ReactNode } from 'react'

interface BlockProps {
  title: string
  /** Shown at the end of the heading line. */
  aside?: ReactNode
  children: ReactNode
}

/** A heading above a box. The box grows to the height of the one beside it. */
export function Block({ title, aside, children }: BlockProps) {
  return (
    <section aria-label={title} className="flex min-w-0 flex-col">
      <header className="mb-2.5 flex items-baseline justify-between gap-3">
        <h2 className="font-display text-card">{title}</h2>
        {aside && <span className="text-small text-muted-foreground tabular-nums">{aside}</span>}
      </header>
      <div className="flex flex-1 flex-col rounded-card border border-border bg-card shadow-card">
        {children}
      </div>
    </section>
  )
}
