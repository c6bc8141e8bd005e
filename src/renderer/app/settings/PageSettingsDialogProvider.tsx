import { Suspense, useState, type ReactNode } from 'react'
import { lazyPage, useWarmUp } from '@/lib/lazyPage'
import { PageSettingsDialogContext, type PageSettingsDialogControls } from '@/workspace/settingsDialogs'
import type { PageSettingsTarget } from './PageSettingsDialog'

/** The sections of all page types come with it. */
const dialog = lazyPage(async () => (await import('./PageSettingsDialog')).PageSettingsDialog)

/** Lets every screen open the settings of a page. */
export function PageSettingsDialogProvider({ children }: { children?: ReactNode }) {
  const [target, setTarget] = useState<PageSettingsTarget | null>(null)
  const [controls] = useState<PageSettingsDialogControls>(() => ({
    openPageSettings(pageId, section) {
      if (!pageId) return false
      setTarget({ pageId, section })
      return true
    },
    close: () => setTarget(null),
  }))
  useWarmUp(dialog.load)

  return (
    <PageSettingsDialogContext value={controls}>
      {children}
      {target && (
        <Suspense>
          <dialog.Page
            target={target}
            onSection={(section) => setTarget({ ...target, section })}
            onClose={controls.close}
          />
        </Suspense>
      )}
    </PageSettingsDialogContext>
  )
}
