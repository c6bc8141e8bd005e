import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'
import { clamp01 } from '@/lib/percent'

interface ProgressRingProps {
  /** How much of the circle is filled, from 0 to 1. */
  fraction: number
  /** In pixels. */
  size?: number | undefined
  /** In hundredths of the size. */
  thickness?: number | undefined
  ink?: string | undefined
  track?: string | undefined
  /** The accessible name. With it, screen readers skip the content of the ring. */
  label?: string | undefined
  animate?: boolean | undefined
  className?: string | undefined
  children?: ReactNode
}

/** An arc that begins at the top and runs clockwise. */
export function ProgressRing({
  fraction,
  size = 88,
  thickness = 10,
  ink = 'var(--primary)',
  track = 'var(--fill-3)',
  label,
  animate = true,
  className,
  children,
}: ProgressRingProps) {
  const filled = clamp01(fraction || 0)
  const circle = { cx: 50, cy: 50, r: 50 - thickness / 2, strokeWidth: thickness }
  return (
    <div
      className={cx('relative grid shrink-0 place-items-center', className)}
      style={{ width: size, height: size }}
    >
      <svg aria-hidden viewBox="0 0 100 100" fill="none" className="absolute inset-0 -rotate-90">
        <circle {...circle} stroke={track} />
        {filled > 0 && (
          <circle
            {...circle}
            stroke={ink}
            strokeLinecap="round"
            pathLength={1}
            // The gap is longer than the circle, so that no second dash is visible.
            strokeDasharray={`${filled} 2`}
            className={cx(animate && 'transition-[stroke-dasharray] duration-300')}
          />
        )}
      </svg>
      <div role={label ? 'img' : undefined} aria-label={label} className="relative text-center">
        {children}
      </div>
    </div>
  )
}
