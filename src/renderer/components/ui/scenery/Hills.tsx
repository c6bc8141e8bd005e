import { cx } from '@/lib/cx'

/** SVG paths of the two hills, for a viewBox of 1200 by 152. */
export const BACK_HILL = 'M0 104C150 92 250 74 400 82S640 116 800 108 1050 70 1200 78'
export const FRONT_HILL = 'M0 126C190 112 330 120 520 130S900 140 1200 112V152H0Z'

/** Only the hills, faint, without sky or sun. */
export function Hills({ className }: { className?: string | undefined }) {
  return (
    <svg
      aria-hidden
      viewBox="0 0 1200 152"
      preserveAspectRatio="none"
      className={cx('pointer-events-none w-full text-foreground', className)}
      fill="currentColor"
    >
      <path d={`${BACK_HILL}V152H0Z`} fillOpacity={0.028} />
      <path d={FRONT_HILL} fillOpacity={0.034} />
    </svg>
  )
}
