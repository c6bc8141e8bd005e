/*
 * Renders the start page: a clock, the search field and a grid of tiles that reopen pages.
 * `homeTiles` chooses and orders the tiles from the recent pages and the spaces, and a click on a
 * tile hands the page id to the tabs. The time is state of `Clock` alone, so its tick every second
 * does not render the search field or the tiles again.
 */
import { Calendar, History } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Hills } from '@/components/ui/scenery/Hills'
import { iconColorStyle, PageIcon } from '@/components/ui/icons/PageIcon'
import { cx } from '@/lib/cx'
import { formatDate } from '@/lib/dates'
import { clockOf } from '@/lib/wallClock'
import { useSpaces, type PageEntry } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { HomeSearch } from './HomeSearch'
import { homeTiles } from './tiles'

export function HomePage() {
  const { recents, spaces } = useSpaces()
  return (
    <div className="relative flex flex-1 flex-col justify-center overflow-hidden px-4 py-10">
      <Hills className="absolute inset-x-0 bottom-0 h-[190px]" />
      <h1 className="sr-only">Home</h1>
      <div className="relative mx-auto flex w-full max-w-168 flex-col">
        <Clock />
        <div className="mt-8">
          <HomeSearch />
        </div>
        <section aria-labelledby="home-pages" className="mt-9">
          <h2
            id="home-pages"
            className="flex items-center gap-2 px-0.5 text-small font-medium text-soft-foreground"
          >
            <History className="size-[15px]" />
            Jump back in
          </h2>
          <div className="mt-2.5 grid grid-cols-2 gap-3 sm:grid-cols-3">
            {homeTiles(recents, spaces).map((entry) => (
              <Tile key={entry.page.id} {...entry} />
            ))}
          </div>
        </section>
      </div>
    </div>
  )
}

function Clock() {
  const [now, setNow] = useState(() => new Date())
  useEffect(() => {
    // Ticks every second although only minutes are shown. A timer of one minute started at
    // 23:59:30 would show midnight, and the new date, 30 seconds late.
    const timer = setInterval(() => setNow(new Date()), 1000)
    // Without this, the timer would go on after the user has left the page.
    return () => clearInterval(timer)
  }, [])
  // Split so that the colon can have its own colour and the minutes their own spacing: "23:59"
  // gives "23" and "59".
  const [hours, minutes] = clockOf(now).split(':')
  return (
    <div className="text-center">
      <p className="font-display text-clock tabular-nums">
        {hours}
        <span className="mx-[0.05em] text-primary">:</span>
        {/* With the letter spacing of the other digits, two fours would touch. */}
        <span className={cx(minutes === '44' && 'tracking-[-0.01em]')}>{minutes}</span>
      </p>
      <p className="mt-3 flex items-center justify-center gap-2 text-[16px]/6 text-soft-foreground">
        <Calendar className="size-4" />
        {formatDate(now, 'EEEE, MMMM d, yyyy')}
      </p>
    </div>
  )
}

/**
 * Takes the fields of one entry as props. `type` may be undefined, so its icon is read with care.
 * The tooltip repeats both names because long ones are cut off in the tile.
 */
function Tile({ space, page, type }: PageEntry) {
  const { openPage } = useTabs()
  return (
    <button
      type="button"
      title={`${space.name} / ${page.name}`}
      onClick={() => openPage(page.id)}
      className="flex min-w-0 items-center gap-3 rounded-card border border-border bg-card p-[13px] text-left focus-ring transition-colors hover:border-border-strong"
    >
      <span className="page-tile size-9" style={{ color: iconColorStyle(page.icon?.color) }}>
        <PageIcon page={page} typeIcon={type?.icon} className="size-[19px]" />
      </span>
      <span className="min-w-0">
        <span className="line-clamp-2 text-body/4.5 font-medium">{page.name}</span>
        <span className="block truncate text-label text-muted-foreground">{space.name}</span>
      </span>
    </button>
  )
}
