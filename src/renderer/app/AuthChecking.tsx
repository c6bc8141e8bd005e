/** Covers the window with an empty background until it is known what to show. */
export function AuthChecking() {
  return <div className="fixed inset-0 z-gate bg-background [--app-region:drag]" />
}
