import { useState, type ReactNode } from 'react'
import { lazyPage } from '@/lib/lazyPage'
import { needsMigration } from './local'

const screen = lazyPage(async () => (await import('./MigrationScreen')).MigrationScreen)

/**
 * Does not show the workspace until the one that older versions stored on this machine has been copied to the account.
 */
export function MigrationGate({ children }: { children: ReactNode }) {
  const [needed, setNeeded] = useState(needsMigration)
  return needed ? <screen.Page onDone={() => setNeeded(false)} /> : children
}
