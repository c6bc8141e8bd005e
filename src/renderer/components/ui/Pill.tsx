import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { cx } from '@/lib/cx'
import { valueName } from '@/lib/settings/deletedValues'
import { useFonts } from '@/lib/useFonts'

/** A value that a page's settings define, such as a tag. Rows refer to it by id. */
export interface VocabularyItem {
  id: string
  label: string
  /** One of the pill colours. Without it the pill is grey. */
  color?: string | undefined
}

/**
 * The value with this id. A deleted value becomes a grey pill with its last label, an unknown one a grey pill with its
 * id.
 */
export const vocabularyItem = (items: readonly VocabularyItem[], id: string): VocabularyItem =>
  items.find((item) => item.id === id) ?? { id, label: valueName(items, id), color: 'grey' }

const PILL_GAP = 4
/** Room for the counter of hidden pills. */
const OVERFLOW_W = 26

type PillProps = Omit<ComponentProps<'span'>, 'color'> & { color?: string | null | undefined }

export const pillFill = (color: string | null | undefined) =>
  `var(--pill-${color || 'grey'}, var(--pill-grey))`

export function Pill({ color, className, style, ...props }: PillProps) {
  return (
    <span
      data-pill
      {...props}
      className={cx(
        'inline-block max-w-full truncate rounded-pill px-2.5 py-0.5 text-small/5 font-medium text-(--pill-foreground) inset-ring inset-ring-(--pill-edge)',
        className,
      )}
      style={{ background: pillFill(color), ...style }}
    />
  )
}

type SwatchProps = Omit<ComponentProps<'button'>, 'color'> & { color: string; selected: boolean }

export function PillSwatch({ color, selected, className, style, ...props }: SwatchProps) {
  return (
    <button
      type="button"
      aria-label={color}
      aria-pressed={selected}
      {...props}
      className={cx(
        'swatch size-6 shrink-0 rounded-pill inset-ring focus-ring inset-ring-(--pill-edge) transition-transform hover:scale-110',
        selected && 'outline-2 outline-offset-2 outline-foreground focus-visible:outline-primary',
        className,
      )}
      style={{ background: pillFill(color), ...style }}
    />
  )
}

/** How many pills of these widths fit into `available` px. All of them at 0 px: the row has no layout yet. */
export function fitCount(widths: readonly number[], available: number): number {
  if (available === 0) return widths.length
  let used = 0
  for (const [index, width] of widths.entries()) {
    const next = used + (index > 0 ? PILL_GAP : 0) + width
    const last = index === widths.length - 1
    if (next + (last ? 0 : PILL_GAP + OVERFLOW_W) > available) return Math.max(1, index)
    used = next
  }
  return widths.length
}

const rowWidth = (widths: readonly number[]) =>
  widths.reduce((sum, width) => sum + width, 0) + PILL_GAP * Math.max(0, widths.length - 1)

interface OverflowPillsProps {
  items: readonly VocabularyItem[]
  /** Called with the natural width of all pills. */
  onMeasure?: ((width: number) => void) | undefined
  /** Called with the width of the visible pills and the counter, when some pills are hidden. */
  onClamp?: ((width: number) => void) | undefined
}

interface Fit {
  /** The fonts and labels, which determine the widths. */
  key: string
  widths: readonly number[]
  count: number
}

/**
 * How many pills were visible when the same labels were last rendered. Measuring forces a layout, which would slow down
 * a table that renders rows while it scrolls. So a new row starts with this count, and corrects it once its width is
 * known.
 */
const knownFits = new Map<string, Fit>()
addEventListener('resize', () => knownFits.clear())

const rowTip = (items: readonly VocabularyItem[]) => items.map(({ label }) => label).join(', ')

/** A line of pills: as many as fit, then the number of hidden ones. */
export function OverflowPills(props: OverflowPillsProps) {
  const [only, ...others] = props.items
  // A single pill is always visible, so it needs no measuring, which would be slow in tables with many rows.
  if (!only || others.length > 0 || props.onMeasure || props.onClamp) return <MeasuredPills {...props} />
  return (
    <div title={rowTip(props.items)} className="flex w-full min-w-0">
      <Pill color={only.color}>{only.label}</Pill>
    </div>
  )
}

function MeasuredPills({ items, onMeasure, onClamp }: OverflowPillsProps) {
  const row = useRef<HTMLDivElement>(null)
  const key = [useFonts(), ...items.map(({ label }) => label)].join('\n')
  const [fit, setFit] = useState(() => ((onMeasure ?? onClamp) ? undefined : knownFits.get(key)))
  const measured = useRef(fit)
  const reported = useRef<{ natural?: number; clamped?: number }>({})
  const count = fit?.key === key ? fit.count : null
  const shown = count === null ? items : items.slice(0, count)
  const hidden = items.length - shown.length

  const refit = (room: number) => {
    const widths = measured.current?.key === key ? measured.current.widths : null
    if (!widths) return
    const next = { key, widths, count: fitCount(widths, room) }
    measured.current = next
    if (room > 0) knownFits.set(key, next)
    setFit((now) => {
      // Without a known count all pills are rendered already. If they all fit, there is nothing to render again.
      const visibleCount = now?.key === key ? now.count : widths.length
      return visibleCount === next.count ? now : next
    })
    if (next.count >= widths.length) return
    const clamped = Math.ceil(rowWidth(widths.slice(0, next.count)) + PILL_GAP + OVERFLOW_W)
    if (clamped === reported.current.clamped) return
    reported.current.clamped = clamped
    onClamp?.(clamped)
  }

  useLayoutEffect(() => {
    const element = row.current
    if (!element) return
    if (measured.current?.key !== key) {
      if (fit?.key === key) measured.current = fit
      else {
        const pills = [...element.querySelectorAll('[data-pill]')]
        const widths = pills.map((pill) => pill.getBoundingClientRect().width)
        measured.current = { key, widths, count: widths.length }
      }
      refit(element.clientWidth)
    }
    const natural = Math.ceil(rowWidth(measured.current.widths))
    if (natural === reported.current.natural) return
    reported.current.natural = natural
    onMeasure?.(natural)
  })

  const resized = useEffectEvent(refit)
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => resized(entry?.contentRect.width ?? 0))
    if (row.current) observer.observe(row.current)
    return () => observer.disconnect()
  }, [])

  return (
    <div
      ref={row}
      title={rowTip(items)}
      className="flex w-full min-w-0 items-center overflow-hidden"
      style={{ gap: PILL_GAP }}
    >
      {shown.map((item) => (
        <Pill
          key={item.id}
          color={item.color}
          // All pills are measured at their natural width first.
          className={cx('shrink-0', count === null ? 'max-w-none' : hidden > 0 && 'max-w-[calc(100%-29px)]')}
        >
          {item.label}
        </Pill>
      ))}
      {hidden > 0 && <span className="shrink-0 text-label text-muted-foreground">+{hidden}</span>}
    </div>
  )
}
