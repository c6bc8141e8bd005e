import { QueryClientProvider } from '@tanstack/react-query'
import { render } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState, type ReactNode } from 'react'
import { HashRouter, Outlet, Route, Routes } from 'react-router'
import { vi } from 'vitest'
import { meKey, type Account } from '@/lib/server/account'
import { AppSettingsProvider } from '@/lib/settings/AppSettingsProvider'
import { AuthContext, type AuthValue } from '@/lib/server/auth'
import { queryClient as queries } from '@/lib/queryClient'
import { FocusModeProvider } from '@/workspace/focusMode'
import { HistoryProvider } from '@/workspace/history'
import { PageSettingsDialogContext, SettingsDialogContext } from '@/workspace/settingsDialogs'
import type { Shell } from '@/workspace/shell'
import { spacesKey } from '@/workspace/spaces/operations'
import { SpacesProvider } from '@/workspace/spaces/SpacesProvider'
import { TabsProvider } from '@/workspace/tabs/TabsProvider'
import { TabStateProvider } from '@/workspace/tabState'
import type { Page, Space } from '@/workspace/types'

export const aPage = (id: string, typeId: string, fields: Partial<Page> = {}): Page => ({
  id,
  typeId,
  name: `${typeId} ${id}`,
  settings: {},
  favorite: false,
  locked: false,
  banner: null,
  icon: null,
  ...fields,
})

export const aSpace = (id: string, name: string, pages: Page[] = [], fields: Partial<Space> = {}): Space => ({
  id,
  name,
  favorite: false,
  isDefault: false,
  pages,
  ...fields,
})

interface WorkspaceOptions {
  spaces?: readonly Space[]
  /** The first path of the router. */
  path?: string
}

export const nora: Account = {
  id: 'u1',
  email: 'nora@example.com',
  first_name: 'Nora',
  last_name: 'Hale',
  has_password: true,
}

const nothing = () => Promise.resolve()
const signedIn: AuthValue = {
  status: 'signed-in',
  error: null,
  waiting: false,
  address: null,
  signIn: nothing,
  cancelSignIn: nothing,
  submitCode: () => Promise.resolve(true),
  signOut: nothing,
  recheck: () => Promise.resolve(true),
}

function Frame() {
  const [panelSlot, setPanelSlot] = useState<HTMLElement | null>(null)
  const shell: Shell = {
    openSearch: () => undefined,
    isSidebarCollapsed: () => false,
    setSidebarCollapsed: () => undefined,
    panelSlot,
  }
  return (
    <>
      <Outlet context={shell} />
      <div ref={setPanelSlot} />
    </>
  )
}

/** Renders a screen in the workspace of a signed-in user, whose spaces are already loaded. */
export function renderInWorkspace(ui: ReactNode, { spaces = [], path = '/' }: WorkspaceOptions = {}) {
  window.location.hash = path
  queries.setQueryData(spacesKey, spaces)
  queries.setQueryData(meKey, nora)
  const openSettings = vi.fn()
  const openPageSettings = vi.fn(() => true)
  const close = () => undefined

  const drawn = render(
    <FocusModeProvider>
      <QueryClientProvider client={queries}>
        <AuthContext value={signedIn}>
          <HashRouter useTransitions={false}>
            <AppSettingsProvider>
              <SpacesProvider>
                <SettingsDialogContext value={{ openSettings, close }}>
                  <PageSettingsDialogContext value={{ openPageSettings, close }}>
                    <TabsProvider>
                      <TabStateProvider>
                        <HistoryProvider>
                          <Routes>
                            <Route element={<Frame />}>
                              <Route path="*" element={ui} />
                            </Route>
                          </Routes>
                        </HistoryProvider>
                      </TabStateProvider>
                    </TabsProvider>
                  </PageSettingsDialogContext>
                </SettingsDialogContext>
              </SpacesProvider>
            </AppSettingsProvider>
          </HashRouter>
        </AuthContext>
      </QueryClientProvider>
    </FocusModeProvider>,
  )
  return { ...drawn, user: userEvent.setup(), queries, openSettings, openPageSettings }
}

/**
 * Renders a whole page. Its lists need an element that scrolls, since they render only the rows that are visible there.
 */
export const renderPage = (page: ReactNode, options: WorkspaceOptions) =>
  renderInWorkspace(<main style={{ overflowY: 'auto' }}>{page}</main>, options)
