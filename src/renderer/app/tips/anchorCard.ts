const GAP = 10
const EDGE = 12
const ARROW = 18
/** How often the position is checked, for movements without an event, such as a sidebar that slides in. */
const FOLLOW_MS = 400

/**
 * Keeps a card below a control, or above it if there is no space, until the returned function is called. Sets `left`
 * and `top` of the card, and `--arrow` and `data-side` for its arrow.
 */
export function anchorCard(target: HTMLElement, card: HTMLElement): () => void {
  const place = () => {
    const { left, top, bottom, width } = target.getBoundingClientRect()
    const { offsetWidth, offsetHeight } = card
    // On a phone, the navigation is below the page, and the card must not cover it.
    const floor = target.closest('main')?.getBoundingClientRect().bottom ?? innerHeight
    const above = bottom + GAP + offsetHeight + EDGE > floor && top > floor / 2
    const x = clamp(left, EDGE, innerWidth - offsetWidth - EDGE)
    const y = above ? top - GAP - offsetHeight : bottom + GAP
    card.dataset['side'] = above ? 'top' : 'bottom'
    card.style.left = `${x}px`
    card.style.top = `${clamp(y, EDGE, floor - offsetHeight - EDGE)}px`
    const middle = left + width / 2 - x - ARROW / 2
    card.style.setProperty('--arrow', `${clamp(middle, EDGE, offsetWidth - ARROW - EDGE)}px`)
  }
  place()
  const timer = setInterval(place, FOLLOW_MS)
  addEventListener('resize', place)
  addEventListener('scroll', place, { capture: true, passive: true })
  return () => {
    clearInterval(timer)
    removeEventListener('resize', place)
    removeEventListener('scroll', place, { capture: true })
    card.removeAttribute('style')
    delete card.dataset['side']
  }
}

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(value, max))
