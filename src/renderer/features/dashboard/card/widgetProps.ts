import type { PlacedPage } from '@/workspace/placedPages'
import type { ResolvedWidget } from '../sources'

/** The props of every widget. Widgets change the dashboard only through these callbacks. */
export interface WidgetProps extends Omit<ResolvedWidget, 'id' | 'span' | 'pageId' | 'page'> {
  /** Part of the keys under which the tab stores the widget's state. */
  widgetId: string
  /** The page that the widget reads and edits. A locked page can't be edited here either. */
  page: PlacedPage
  onView: (viewId: string) => void
  onOption: (option: unknown) => void
  /** Opens the page in a new tab. */
  onOpen: () => void
  /** The side panel shows a row of this widget. */
  panelOpen: boolean
  onPanelOpen: () => void
  onPanelClose: () => void
}
