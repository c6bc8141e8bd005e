/** An empty sheet over the window while it is not known yet what to show. */
export function AuthChecking() {
  return <div className="fixed inset-0 z-gate bg-background [--app-region:drag]" />
}
