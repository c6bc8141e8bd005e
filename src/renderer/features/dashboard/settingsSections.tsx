import { ChartColumn, LayoutGrid } from 'lucide-react'
import { resetSection } from '@/components/page/settings/commonSections'
import type { PageSettingsSection } from '@/components/page/settings/settingsSection'
import { useDashboardSettings } from './settings'
import { StatsSection } from './sections/StatsSection'
import { WidgetsSection } from './sections/WidgetsSection'

export const DASHBOARD_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  { id: 'widgets', label: 'Widgets', icon: LayoutGrid, Component: WidgetsSection },
  { id: 'stats', label: 'Statistics', icon: ChartColumn, Component: StatsSection },
  resetSection(
    useDashboardSettings,
    'This puts the widget list, their sources and the statistics blocks back to the defaults for this Dashboard.',
  ),
]
