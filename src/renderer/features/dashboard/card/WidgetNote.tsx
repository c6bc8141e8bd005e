export const NOTHING_MATCHES = 'Nothing matches those conditions.'

/** Stands in the place of rows, and says why there are none. */
export const WidgetNote = ({ children }: { children: string }) => (
  <p className="m-auto max-w-80 px-4 py-3 text-center text-balance text-muted-foreground">{children}</p>
)
