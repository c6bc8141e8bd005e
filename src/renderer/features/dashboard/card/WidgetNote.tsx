export const NOTHING_MATCHES = 'Nothing matches those conditions.'

/** Shown instead of the rows, to explain why there are none. */
export const WidgetNote = ({ children }: { children: string }) => (
  <p className="m-auto max-w-80 px-4 py-3 text-center text-balance text-muted-foreground">{children}</p>
)
