import type { ReactNode } from 'react'

/** The box around a widget's content. It fills the height below the header and the toolbar. */
export const WidgetBody = ({ children }: { children: ReactNode }) => (
  <div className="flex min-h-0 flex-1 flex-col overflow-hidden rounded-box border border-border">
    {children}
  </div>
)
