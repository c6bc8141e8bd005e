/** Dots as the icon set draws them, but in one piece: lists have them in every row before anybody points there. */
const drawn = (dots: string) =>
  function Dots({ className }: { className?: string | undefined }) {
    return (
      <svg viewBox="0 0 24 24" aria-hidden className={className}>
        <path fill="none" stroke="currentColor" strokeWidth={4} strokeLinecap="round" d={dots} />
      </svg>
    )
  }

/** What a row is dragged by. */
export const GripDots = drawn('M9 5h.01M9 12h.01M9 19h.01M15 5h.01M15 12h.01M15 19h.01')
/** More actions. */
export const MoreDots = drawn('M5 12h.01M12 12h.01M19 12h.01')
