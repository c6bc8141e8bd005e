import { House } from 'lucide-react'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Tab } from '@/workspace/tabs/strip'

/** The icon of a tab's page or of the capture inbox, or else a house. */
export function TabIcon({ tab, className }: { tab: Tab; className?: string | undefined }) {
  const { page, typeIcon } = useTabs().iconOf(tab)
  const fallback = typeIcon ?? (tab.pageId ? undefined : House)
  return <PageIcon page={page} typeIcon={fallback} className={className} />
}
