import { useIsFetching } from '@tanstack/react-query'
import { useEffect, useState, type ReactNode } from 'react'
import { Navigate, Route, Routes, useLocation } from 'react-router'
import { isSetIcon, loadSetIcons } from '@/components/ui/icons/PageIcon'
import { useSessionShown } from '@/features/focus/runningSession'
import { SessionHost } from '@/features/focus/session/SessionHost'
import { useIdle } from '@/lib/useIdle'
import { lazyLayer, loadLayers } from '@/lib/lazyPage'
import { HistoryProvider } from '@/workspace/history'
import { CAPTURE_ROUTE, HOME_ROUTE, isCaptureRoute, isItemRoute, SETTINGS_ROUTE } from '@/workspace/routes'
import { SpacesProvider, useSpaces } from '@/workspace/spaces/SpacesProvider'
import { TabStateProvider } from '@/workspace/tabState'
import { TabsProvider, useTabs } from '@/workspace/tabs/TabsProvider'
import { AuthChecking } from './AuthChecking'
import { HomePage } from './home/HomePage'
import { PageUnavailable } from './home/PageUnavailable'
import { MigrationGate } from './migration/MigrationGate'
import { CAPTURE, CAPTURE_INBOX, loadPages, pageComponent } from './features'
import { waitForFirstRows } from './openPage'
import { PageRoute, PageSettingsRedirect } from './PageRoute'
import { PageSettingsDialogProvider } from './settings/PageSettingsDialogProvider'
import { SettingsDialogProvider } from './settings/SettingsDialogProvider'
import { AppShell } from './shell/AppShell'
import { TabBar } from './shell/TabBar'

/** The workspace, with everything that its screens share. It is already rendered while the session is being checked. */
export function Workspace() {
  return (
    <SpacesProvider>
      <SettingsDialogProvider>
        <PageSettingsDialogProvider>
          <TabsProvider>
            <TabStateProvider>
              <HistoryProvider>
                <SessionHost Tabs={TabBar} />
                <UnderSession>
                  <WorkspaceGate>
                    <AfterFirstFrame />
                    <MigrationGate>
                      <StartPage>
                        <Screens />
                      </StartPage>
                    </MigrationGate>
                  </WorkspaceGate>
                </UnderSession>
              </HistoryProvider>
            </TabStateProvider>
          </TabsProvider>
        </PageSettingsDialogProvider>
      </SettingsDialogProvider>
    </SpacesProvider>
  )
}

/** Makes everything inert that is covered by a focus session. */
function UnderSession({ children }: { children: ReactNode }) {
  return (
    <div inert={useSessionShown()} className="contents">
      {children}
    </div>
  )
}

const Background = lazyLayer(async () => (await import('./Background')).Background)

/** Loads everything that the first frame does not need. */
function AfterFirstFrame() {
  const idle = useIdle(useIsFetching() > 0)
  useEffect(() => {
    // The code of the pages registers more layers.
    if (idle) void loadLayers().then(loadPages).then(loadLayers)
  }, [idle])
  return <Background open={idle} />
}

/** Shows nothing until the spaces of the signed-in user have loaded. */
function WorkspaceGate({ children }: { children: ReactNode }) {
  const { gated, loading } = useSpaces()
  // Not even the empty background: it comes later in the document than the sign-in screen, and would cover it.
  if (gated) return null
  return loading ? <AuthChecking /> : children
}

function captureScreen(path: string) {
  if (path === CAPTURE_ROUTE) return CAPTURE_INBOX
  return isCaptureRoute(path) ? CAPTURE : undefined
}

/** Waits for everything that the first frame shows, so that no empty page appears first. */
function StartPage({ children }: { children: ReactNode }) {
  const { active } = useTabs()
  // The router starts at home. The tabs then send it to the path of the active tab.
  const arrived = useLocation().pathname === active.path
  const { resolvePage, spaces, failed } = useSpaces()
  const typeId = active.pageId ? resolvePage(active.pageId)?.page.typeId : undefined
  // The page was deleted elsewhere, or belongs to another account.
  const missing = active.pageId !== null && typeId === undefined && !failed
  const view = isItemRoute(active.path) ? 'item' : 'page'
  const page = typeId === undefined ? captureScreen(active.path) : pageComponent(view, typeId)
  const capturing = isCaptureRoute(active.path)
  const withIcons = spaces.some(({ pages }) => pages.some(({ icon }) => isSetIcon(icon?.id)))
  const [ready, setReady] = useState(false)
  useEffect(() => {
    let wanted = arrived && !missing
    const go = () => wanted && setReady(true)
    Promise.all([page?.load(), withIcons && loadSetIcons(), waitForFirstRows(capturing)]).then(go, go)
    return () => void (wanted = false)
  }, [arrived, missing, page, withIcons, capturing])
  if (ready) return children
  return arrived && missing ? <Navigate to={HOME_ROUTE} replace /> : <AuthChecking />
}

function Screens() {
  return (
    <Routes>
      <Route element={<AppShell />}>
        <Route path={HOME_ROUTE} element={<HomePage />} />
        <Route path={CAPTURE_ROUTE} element={<CAPTURE_INBOX.Page />} />
        <Route path={`${CAPTURE_ROUTE}/:captureId`} element={<CAPTURE.Page />} />
        <Route path="/p/:pageId" element={<PageRoute />} />
        <Route path="/p/:pageId/table" element={<PageRoute view="table" />} />
        <Route path="/p/:pageId/settings" element={<PageSettingsRedirect />} />
        <Route path="/p/:pageId/n/:itemId" element={<PageRoute view="item" />} />
        <Route path={SETTINGS_ROUTE} element={<Navigate to={HOME_ROUTE} replace />} />
        <Route path="*" element={<PageUnavailable />} />
      </Route>
    </Routes>
  )
}
