/*
 * Lays out an icon, a title, a text and a row of buttons in the middle of the free space.
 */
import type { ReactNode } from 'react'
import type { Icon } from '@/lib/menu'

interface PageMessageProps {
  /**
   * A component, not an element. It is renamed when destructured because JSX takes a lower-case
   * tag for an HTML element.
   */
  icon: Icon
  title: string
  text: string
  /** The buttons. */
  children: ReactNode
}

/** Fills the place of a page that cannot be shown, and says why. */
export const PageMessage = ({ icon: Glyph, title, text, children }: PageMessageProps) => (
  <div className="m-auto flex max-w-100 flex-col items-center p-6 text-center">
    <span className="grid size-14 place-items-center rounded-card border border-border bg-card text-soft-foreground shadow-card">
      <Glyph className="size-6" />
    </span>
    <h1 className="mt-5 font-display text-dialog text-balance wrap-anywhere select-text">{title}</h1>
    <p className="mt-2 text-body text-balance text-soft-foreground select-text">{text}</p>
    <div className="mt-6 flex flex-wrap justify-center gap-2.5">{children}</div>
  </div>
)
