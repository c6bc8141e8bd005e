import { lazy, Suspense, useState, type ReactNode } from 'react'
import { AuthChecking } from '../AuthChecking'
import { needsMigration } from './local'

const MigrationScreen = lazy(async () => ({ default: (await import('./MigrationScreen')).MigrationScreen }))

/** Lets nobody into the workspace before one that older versions kept on this machine has moved to the account. */
export function MigrationGate({ children }: { children: ReactNode }) {
  const [needed, setNeeded] = useState(needsMigration)
  if (!needed) return children
  return (
    <Suspense fallback={<AuthChecking />}>
      <MigrationScreen onDone={() => setNeeded(false)} />
    </Suspense>
  )
}
