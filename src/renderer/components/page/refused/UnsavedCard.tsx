import { useId, type ReactNode } from 'react'

interface UnsavedCardProps {
  title: string
  children: ReactNode
  buttons: ReactNode
}

/**
 * Tells the user below the page about changes that are not saved. The card does not take the focus, so that the user
 * can go on typing, and stays until one of its buttons is pressed.
 */
export function UnsavedCard({ title, children, buttons }: UnsavedCardProps) {
  const id = useId()
  return (
    <div
      role="dialog"
      aria-labelledby={id}
      aria-describedby={`${id}-text`}
      className="flex animate-fade flex-wrap items-end justify-end gap-x-6 gap-y-3 border-t border-border bg-card px-4 py-3.5 md:px-6"
    >
      <div className="min-w-0 flex-1 basis-72 text-small">
        <h2 id={id} className="font-semibold">
          {title}
        </h2>
        <div id={`${id}-text`}>{children}</div>
      </div>
      <div className="flex gap-2">{buttons}</div>
    </div>
  )
}
