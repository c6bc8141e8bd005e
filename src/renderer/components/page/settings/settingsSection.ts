import type { ComponentType } from 'react'
import type { Icon } from '@/lib/menu'
import type { Page, Space } from '@/workspace/types'

/** The props of every section of a page's settings. */
export interface PageSectionProps {
  page: Page
  space: Space
}

/** One section in the page settings of a page type. */
export interface PageSettingsSection {
  id: string
  label: string
  icon: Icon
  Component: ComponentType<PageSectionProps>
}
