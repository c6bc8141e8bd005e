import { House } from 'lucide-react'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Tab } from '@/workspace/tabs/strip'

/** What a tab shows: its page's icon, the capture inbox's, or a house. */
export function TabIcon({ tab, className }: { tab: Tab; className?: string | undefined }) {
  const { page, typeIcon } = useTabs().iconOf(tab)
  const fallback = typeIcon ?? (tab.pageId ? undefined : House)
  return <PageIcon page={page} typeIcon={fallback} className={className} />
}
