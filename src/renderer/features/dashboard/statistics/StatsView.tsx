import { ErrorBoundary } from '@/lib/ErrorBoundary'
import { EmptyView } from '../EmptyView'
import type { PlacedPage } from '@/workspace/placedPages'
import type { ResolvedStatBlock } from '../sources'
import { STATS } from './blocks'
import type { Range } from './period'
import { StatCard } from './StatCard'

interface StatsViewProps {
  blocks: readonly ResolvedStatBlock[]
  range: Range
  /** Opens a page in a new tab. */
  onOpen: (page: PlacedPage) => void
  onConfigure: () => void
}

export function StatsView({ blocks, range, onOpen, onConfigure }: StatsViewProps) {
  const shown = blocks.filter(({ on }) => on)
  if (shown.length === 0)
    return (
      <EmptyView
        text="Every statistics block is switched off."
        action="Choose blocks"
        onAction={onConfigure}
      />
    )
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(min(24rem,100%),1fr))] gap-4">
      {shown.map((block) => {
        const { id, page } = block
        const Stats = STATS[id]
        const open = () => page && onOpen(page)
        return page ? (
          <ErrorBoundary
            key={id}
            fallback={(retry) => <StatCard block={block} onOpen={open} onRetry={retry} />}
          >
            <Stats block={block} pageId={page.id} range={range} onOpen={open} />
          </ErrorBoundary>
        ) : (
          <StatCard key={id} block={block} onOpen={open} />
        )
      })}
    </div>
  )
}
