import { useState, type ReactNode } from 'react'
import { lazyPage } from '@/lib/lazyPage'
import { needsMigration } from './local'

const screen = lazyPage(async () => (await import('./MigrationScreen')).MigrationScreen)

/** Lets nobody into the workspace before one that older versions kept on this machine has moved to the account. */
export function MigrationGate({ children }: { children: ReactNode }) {
  const [needed, setNeeded] = useState(needsMigration)
  return needed ? <screen.Page onDone={() => setNeeded(false)} /> : children
}
