/** Shows keys or text to type, with all its spaces. */
export const TypedKeys = ({ children }: { children: string }) => (
  <kbd className="rounded-check bg-fill-2 px-1.5 py-0.5 font-mono text-label whitespace-pre inset-ring inset-ring-border">
    {children}
  </kbd>
)
