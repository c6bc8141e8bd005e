import { STARTUP_DASHBOARD, STARTUP_HOME } from '@/lib/settings/appSettings'
import { pageType } from '@/workspace/pageTypes'
import type { Space } from '@/workspace/types'

interface StartOption {
  id: string
  label: string
  heading?: string | undefined
  note?: string | undefined
}

/** Everything on which the app can open: dashboards first, then Home, then all other pages. */
export function startOptions(spaces: readonly Space[], chosen: string): StartOption[] {
  const dashboards: StartOption[] = []
  const others: StartOption[] = []
  for (const space of spaces) {
    for (const { id, name, typeId } of space.pages) {
      const label = `${space.name} / ${name}`
      if (typeId === 'dashboard') dashboards.push({ id, label, heading: 'Dashboards' })
      else others.push({ id, label, heading: 'A page', note: pageType(typeId)?.label })
    }
  }
  const hasDashboards = dashboards.length > 0
  // An old choice that cannot be made any more. It is in the list only while it is selected.
  const first: StartOption = {
    id: STARTUP_DASHBOARD,
    label: 'Dashboard',
    heading: 'Dashboards',
    note: hasDashboards ? 'whichever comes first' : 'no Dashboard page yet',
  }
  return [
    ...dashboards,
    ...(chosen === STARTUP_DASHBOARD ? [first] : []),
    { id: STARTUP_HOME, label: 'Home', heading: hasDashboards ? 'Elsewhere' : undefined },
    ...others,
  ]
}
