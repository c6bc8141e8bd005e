/*
 * Gives the sections of a trip their common card frame.
 */
import type { ReactNode } from 'react'

export function SectionCard({ children }: { children: ReactNode }) {
  return <div className="rounded-card border border-border bg-card p-5 pt-4 shadow-card">{children}</div>
}
