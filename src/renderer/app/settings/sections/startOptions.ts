import { STARTUP_DASHBOARD, STARTUP_HOME } from '@/lib/settings/appSettings'
import { pageType } from '@/workspace/pageTypes'
import type { Space } from '@/workspace/types'

interface StartOption {
  id: string
  label: string
  heading?: string | undefined
  note?: string | undefined
}

/** What the app can open on: dashboards first, then Home, then every other page. */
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
  const any = dashboards.length > 0
  // An older choice that can no longer be made; it is offered for as long as it holds.
  const first: StartOption = {
    id: STARTUP_DASHBOARD,
    label: 'Dashboard',
    heading: 'Dashboards',
    note: any ? 'whichever comes first' : 'no Dashboard page yet',
  }
  return [
    ...dashboards,
    ...(chosen === STARTUP_DASHBOARD ? [first] : []),
    { id: STARTUP_HOME, label: 'Home', heading: any ? 'Elsewhere' : undefined },
    ...others,
  ]
}
