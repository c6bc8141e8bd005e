import { ChartColumn, LayoutGrid, RotateCcw } from 'lucide-react'
import { ResetSection } from '@/components/page/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settingsSection'
import { useDashboardSettings } from './settings'
import { StatsSection } from './choices/StatsSection'
import { WidgetsSection } from './choices/WidgetsSection'

function StartAgainSection({ page }: PageSectionProps) {
  return (
    <ResetSection
      {...useDashboardSettings(page.id)}
      description="This puts the widget list, their sources and the statistics blocks back to the defaults for this Dashboard."
    />
  )
}

export const DASHBOARD_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  { id: 'widgets', label: 'Widgets', icon: LayoutGrid, Component: WidgetsSection },
  { id: 'stats', label: 'Statistics', icon: ChartColumn, Component: StatsSection },
  { id: 'reset', label: 'Reset', icon: RotateCcw, Component: StartAgainSection },
]
