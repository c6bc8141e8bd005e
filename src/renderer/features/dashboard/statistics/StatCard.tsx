import { ArrowUpRight } from 'lucide-react'
import type { CSSProperties } from 'react'
import { LoadFailed } from '@/components/page/states'
import { amountSize } from '@/components/ui/amountSize'
import { IconButton } from '@/components/ui/IconButton'
import { Skeleton } from '@/components/ui/Skeleton'
import { pageLabel, type ResolvedStatBlock } from '../sources'
import { WidgetNote } from '../card/WidgetNote'
import type { Figures } from './figures'

interface StatCardProps {
  block: ResolvedStatBlock
  onOpen: () => void
  /** Missing while the rows are loading. */
  figures?: Figures | null | undefined
  /** Reads the rows again. Only set if they could not be loaded. */
  onRetry?: (() => unknown) | undefined
}

/** The figures of one page, or why there are none. All cards have the same height, so nothing moves when they fill. */
export function StatCard({ block, onOpen, figures, onRetry }: StatCardProps) {
  const { label, icon: Glyph, page } = block
  return (
    <section
      aria-label={label}
      className="@container flex h-79 min-w-0 flex-col rounded-card border border-border bg-card p-4 shadow-card"
    >
      <header className="-mt-0.5 mb-3.5 flex items-start gap-2.5">
        <Glyph className="mt-px size-[18px] shrink-0 text-soft-foreground" />
        <div className="min-w-0 flex-1">
          <h2 className="font-display text-card">{label}</h2>
          {page && <p className="truncate text-label text-muted-foreground">{pageLabel(page)}</p>}
        </div>
        {page && (
          <IconButton size="sm" label={`Open ${page.name}`} className="-my-1 -mr-1" onClick={onOpen}>
            <ArrowUpRight className="size-4" />
          </IconButton>
        )}
      </header>
      {!page ? (
        <WidgetNote>{`No ${label.toLowerCase()} page to measure.`}</WidgetNote>
      ) : onRetry ? (
        <LoadFailed onRetry={onRetry}>{`Couldn’t load ${page.name}.`}</LoadFailed>
      ) : figures ? (
        <FourCells {...figures} />
      ) : (
        <div className="grid flex-1 grid-rows-2 gap-3">
          <Skeleton />
          <Skeleton />
        </div>
      )}
    </section>
  )
}

const cellStyles = 'flex min-w-0 flex-col bg-card px-4 pt-4.5'
const labelStyles = 'truncate text-label text-muted-foreground'

/** Returns a font size with which all values fit. A cell is half as wide as the card, less the padding. */
const valueSize = (tiles: Figures['tiles']) =>
  amountSize(
    tiles.map(({ value }) => value),
    '(50cqi - 33px)',
  )

/** The background shows through the gaps, as lines between the cells. */
const FourCells = ({ tiles, note }: Figures) => (
  <dl
    className="grid flex-1 grid-cols-2 grid-rows-2 gap-px overflow-hidden rounded-box border border-border bg-border"
    style={{ '--figure': valueSize(tiles) } as CSSProperties}
  >
    {tiles.map(({ label, value, hint, title }) => (
      <div key={label} title={title} className={cellStyles}>
        <dt className={labelStyles}>{label}</dt>
        <dd className="truncate font-display text-amount tabular-nums @max-sm:text-[length:min(var(--figure),var(--text-dialog))] @sm:text-(length:--figure)">
          {value}
        </dd>
        {hint && <dd className="line-clamp-2 text-label text-muted-foreground">{hint}</dd>}
      </div>
    ))}
    <div className={cellStyles}>
      <dt className={labelStyles}>{note.label}</dt>
      <dd className="mt-1.5 flex min-w-0 flex-wrap items-baseline gap-x-2">
        <span className="line-clamp-2 font-display text-section/5">{note.value}</span>
        {note.meta && <span className={labelStyles}>{note.meta}</span>}
      </dd>
    </div>
  </dl>
)
