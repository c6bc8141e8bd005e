import { lazyPage, type LazyPage } from '@/lib/lazyPage'
import type { WidgetKindId } from '../kinds'
import type { WidgetProps } from '../widget/widgetProps'

/** What draws each kind of widget. */
export const WIDGETS: Readonly<Partial<Record<WidgetKindId, LazyPage<WidgetProps>>>> = {
  tasks: lazyPage(async () => (await import('./TasksWidget')).TasksWidget),
}
