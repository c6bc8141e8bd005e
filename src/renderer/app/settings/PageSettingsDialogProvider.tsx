/*
 * Holds which page's settings are open and hands out the functions that change this. A screen
 * calls `openPageSettings` through the context, the target changes, and the dialog below the
 * children follows it. Choosing a section only updates the target.
 */
import { useState, type ReactNode } from 'react'
import { PageSettingsDialogContext, type PageSettingsDialogControls } from '@/workspace/settingsDialogs'
import type { PageSettingsTarget } from './PageSettingsDialog'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'

const PageSettingsDialog = lazyDialog(
  'The settings of this page',
  async () => (await import('./PageSettingsDialog')).PageSettingsDialog,
)

/** Lets every screen open the settings of a page. */
export function PageSettingsDialogProvider({ children }: { children?: ReactNode }) {
  const [target, setTarget] = useState<PageSettingsTarget | null>(null)
  // Created once, so the context value stays the same and its users don't render again whenever
  // the target changes.
  const [controls] = useState<PageSettingsDialogControls>(() => ({
    openPageSettings(pageId, section) {
      if (!pageId) return false
      setTarget({ pageId, section })
      return true
    },
    close: () => setTarget(null),
  }))

  return (
    <PageSettingsDialogContext value={controls}>
      {children}
      <PageSettingsDialog
        open={target !== null}
        target={target}
        onSection={(section) => setTarget((now) => now && { ...now, section })}
        onClose={controls.close}
      />
    </PageSettingsDialogContext>
  )
}
