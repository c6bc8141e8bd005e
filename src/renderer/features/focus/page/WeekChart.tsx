/*
 * Draws the minutes of a week as a bar chart in a card, with the total beside the title. The
 * highest bucket picks the axis, and that one axis places the tick labels, the grid lines and the
 * bars, so that the three agree. The scale and the day names are hidden from assistive technology,
 * so the label of each drawn bar has to carry both the day and its time.
 */
import { cx } from '@/lib/cx'
import { formatMinutes, type WeekDay } from '../model'
import { niceAxis, tickLabel } from './axis'
import { Card } from './Card'

/** The minimum height of a bar in per cent, so that it stays visible. */
const MIN_BAR = 2

export function WeekChart({ buckets }: { buckets: readonly WeekDay[] }) {
  // Without buckets, Math.max gives -Infinity, which niceAxis raises to its floor of 60 minutes,
  // so the axis stays finite. A peak of 80 gives 4 steps of 20 and a max of 80.
  const axis = niceAxis(Math.max(...buckets.map(({ minutes }) => minutes)))
  // One entry more than there are steps, because zero has a label too: 4 steps give 0 to 4. The
  // grid lines leave out entry 0, where the bottom border of the plot already is.
  const ticks = Array.from({ length: axis.ticks + 1 }, (_, tick) => tick)
  const total = buckets.reduce((sum, { minutes }) => sum + minutes, 0)
  return (
    <Card
      title="This week"
      aside={
        <p className="text-muted-foreground">
          <span className="font-display font-semibold text-foreground">{formatMinutes(total)}</span> so far
        </p>
      }
    >
      <div className="flex gap-2 pt-2 max-sm:pt-5">
        <div aria-hidden className="relative w-8 text-tiny text-muted-foreground tabular-nums">
          {ticks.map((tick) => (
            <span
              key={tick}
              className="absolute right-0 translate-y-1/2"
              style={{ bottom: `${(tick / axis.ticks) * 100}%` }}
            >
              {tickLabel(axis.step * tick, axis)}
            </span>
          ))}
        </div>
        <div className="relative h-55 flex-1 border-b border-l border-border-strong">
          {ticks.slice(1).map((tick) => (
            <span
              key={tick}
              className="absolute inset-x-0 border-t border-border"
              style={{ bottom: `${(tick / axis.ticks) * 100}%` }}
            />
          ))}
          <ul className="absolute inset-0 flex">
            {buckets.map((bucket) => (
              <Bar key={bucket.day} bucket={bucket} max={axis.max} />
            ))}
          </ul>
        </div>
      </div>
      <div aria-hidden className="mt-2 ml-10 flex text-center text-small">
        {buckets.map(({ day, label, today, future }) => (
          <span
            key={day}
            className={cx(
              'flex-1',
              today ? 'font-semibold' : future ? 'text-muted-foreground' : 'text-soft-foreground',
            )}
          >
            {label}
          </span>
        ))}
      </div>
    </Card>
  )
}

/**
 * A day without minutes still returns its list item, so that the other bars stay above their day
 * names. One minute on an axis of 240 would be 0.4% high and is raised to 2%. The division is
 * sound because max is at least 60.
 */
function Bar({ bucket: { label, minutes, today }, max }: { bucket: WeekDay; max: number }) {
  const text = formatMinutes(minutes)
  return (
    <li className="flex min-w-0 flex-1 flex-col items-center justify-end">
      {minutes > 0 && (
        <>
          <span
            aria-hidden
            className="mb-1 rounded-check bg-card px-1 text-center font-display text-small font-semibold max-sm:px-0 max-sm:text-tiny sm:whitespace-nowrap"
          >
            {text}
          </span>
          <span
            role="img"
            aria-label={`${label}, ${text}`}
            title={`${label}: ${text}`}
            className={cx(
              'w-3/5 max-w-12 shrink-0 rounded-t-control transition-[height] duration-300',
              today ? 'bg-primary' : 'bg-[color-mix(in_srgb,var(--primary)_45%,var(--card))]',
            )}
            style={{ height: `${Math.max(MIN_BAR, (minutes / max) * 100)}%` }}
          />
        </>
      )}
    </li>
  )
}
