import { PageIcon } from '@/components/ui/page-icon'
import type { Icon } from '@/lib/menu'
import type { IconRef } from '@/workspace/types'

interface ComingLaterProps {
  /** The screen's own name and icon. */
  page: { name: string; icon?: IconRef | null }
  /** What stands above the name. */
  space?: string | undefined
  typeIcon: Icon
}

/** Stands in for a screen that is not built yet: what it will be, and that nothing is lost. */
export function ComingLater({ page, space, typeIcon: Glyph }: ComingLaterProps) {
  return (
    <div className="mx-auto w-full max-w-288 px-6 pt-4.5 pb-6">
      <header className="flex items-center gap-3.5">
        <span className="grid size-10 place-items-center rounded-box border border-border bg-card text-soft-foreground">
          <PageIcon page={page} typeIcon={Glyph} className="size-5.5" />
        </span>
        <div className="min-w-0">
          {space && <p className="truncate text-label text-muted-foreground">{space}</p>}
          <h1 className="truncate font-display text-page">{page.name}</h1>
        </div>
      </header>
      <div className="mt-4 flex flex-col items-center rounded-card border border-dashed border-border-strong px-6 py-16 text-center">
        <Glyph className="size-7 text-muted-foreground" />
        <h2 className="mt-4 font-display text-card">Coming later</h2>
        <p className="mt-1 max-w-100 text-balance text-muted-foreground">
          This version of Nuvra cannot open this page yet. Nothing on it is lost.
        </p>
      </div>
    </div>
  )
}
