/** Dots like those of the icon set, but drawn as a single path, since lists render them in every row. */
const createDots = (dots: string) =>
  function Dots({ className }: { className?: string | undefined }) {
    return (
      <svg viewBox="0 0 24 24" aria-hidden className={className}>
        <path fill="none" stroke="currentColor" strokeWidth={4} strokeLinecap="round" d={dots} />
      </svg>
    )
  }

/** The handle by which a row is dragged. */
export const GripDots = createDots('M9 5h.01M9 12h.01M9 19h.01M15 5h.01M15 12h.01M15 19h.01')
/** For buttons that open a menu of actions. */
export const MoreDots = createDots('M5 12h.01M12 12h.01M19 12h.01')
