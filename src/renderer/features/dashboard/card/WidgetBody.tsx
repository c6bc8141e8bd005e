import type { ReactNode } from 'react'

/** The box of a widget's content: it takes the height that the header and the toolbar leave. */
export const WidgetBody = ({ children }: { children: ReactNode }) => (
  <div className="flex min-h-0 flex-1 flex-col overflow-hidden rounded-box border border-border">
    {children}
  </div>
)
