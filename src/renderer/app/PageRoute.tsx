import { useEffect, useEffectEvent } from 'react'
import { Navigate, useNavigate, useParams } from 'react-router'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { HOME_ROUTE, pageRoute } from '@/workspace/routes'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { PageUnavailable } from './home/PageUnavailable'
import { useOpenPage } from './openPage'
import { pageComponent, type PageView } from './features'

/** Shows the page that the address names, in the view that its type has for it. */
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
    // Days and times are written where they are drawn, so a page starts anew when their form changes. A note
    // being written is left alone.
    const key = view === 'item' ? page.id : `${page.id} ${dateFormat} ${hour12} ${timeZone}`
    return <lazy.Page key={key} page={page} space={space} bare={view === 'table'} />
  }
  return view === 'page' ? <PageUnavailable newer /> : <Navigate to={pageRoute(page.id)} replace />
}

/** Opens a page's settings over the page. */
export function PageSettingsRedirect() {
  const { pageId = '' } = useParams()
  const navigate = useNavigate()
  const { openPageSettings } = usePageSettingsDialog()
  const arrive = useEffectEvent(() => {
    openPageSettings(pageId)
    void navigate(pageRoute(pageId), { replace: true })
  })
  useEffect(() => arrive(), [])
  return null
}
