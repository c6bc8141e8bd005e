import type { ReactNode } from 'react'
import { SpacesProvider, useSpaces } from '@/workspace/spaces/SpacesProvider'
import { AuthChecking } from './AuthChecking'
import { Overview } from './Overview'

export function Workspace() {
  return (
    <SpacesProvider>
      <WorkspaceGate>
        <Overview />
      </WorkspaceGate>
    </SpacesProvider>
  )
}

/** Holds the workspace back until a signed-in user's tree has arrived. */
export function WorkspaceGate({ children }: { children: ReactNode }) {
  const { gated, loading } = useSpaces()
  // Not even an empty sheet: drawn later than the sign-in screen, it would cover it.
  if (gated) return null
  return loading ? <AuthChecking /> : children
}
