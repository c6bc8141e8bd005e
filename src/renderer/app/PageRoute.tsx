import { useEffect, useEffectEvent } from 'react'
import { Navigate, useNavigate, useParams } from 'react-router'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { HOME_ROUTE, pageRoute } from '@/workspace/routes'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { PageUnavailable } from './home/PageUnavailable'
import { useOpenPage } from './openPage'
import { pageComponent, type PageView } from './features'

/** Shows the page whose id is in the address. */
export function PageRoute({ view = 'page' }: { view?: PageView }) {
  const { pageId = '' } = useParams()
  const { dateFormat, hour12, timeZone } = useAppSettings().settings
  const { resolvePage, failed } = useSpaces()
  const entry = resolvePage(pageId)
  useOpenPage(entry?.page, view)
  // If the workspace could not be read, the page may still exist, so the tab stays where it is.
  if (!entry) return failed ? null : <Navigate to={HOME_ROUTE} replace />

  const { page, space } = entry
  const lazy = pageComponent(view, page.typeId)
  if (lazy) {
    // Components format days and times with the current settings, but do not render again when these change. So the
    // whole page is mounted again, except for a note: the user may be writing in it.
    const key = view === 'item' ? page.id : `${page.id} ${dateFormat} ${hour12} ${timeZone}`
    return <lazy.Page key={key} page={page} space={space} bare={view === 'table'} />
  }
  return view === 'page' ? <PageUnavailable newer /> : <Navigate to={pageRoute(page.id)} replace />
}

/** The address of a page's settings. Opens the page, with the settings dialog over it. */
export function PageSettingsRedirect() {
  const { pageId = '' } = useParams()
  const navigate = useNavigate()
  const { openPageSettings } = usePageSettingsDialog()
  const redirect = useEffectEvent(() => {
    openPageSettings(pageId)
    void navigate(pageRoute(pageId), { replace: true })
  })
  useEffect(() => redirect(), [])
  return null
}
