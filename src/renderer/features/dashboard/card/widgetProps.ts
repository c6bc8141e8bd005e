import type { PlacedPage } from '@/workspace/placedPages'
import type { ResolvedWidget } from '../sources'

/** What the overview gives to every widget. It changes the dashboard only through these functions. */
export interface WidgetProps extends Omit<ResolvedWidget, 'id' | 'span' | 'pageId' | 'page'> {
  /** Begins the keys of what the tab keeps for the widget. */
  widgetId: string
  /** A widget is drawn only while there is a page for it to read. Its edits follow that page's lock. */
  page: PlacedPage
  onView: (viewId: string) => void
  onOption: (option: unknown) => void
  /** Opens the page in a new tab. */
  onOpen: () => void
  /** Of all widgets, this one shows a row in the side panel. */
  panelOpen: boolean
  onPanelOpen: () => void
  onPanelClose: () => void
}
