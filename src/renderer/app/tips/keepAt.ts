const GAP = 10
const EDGE = 12
const ARROW = 18
/** What moves without a sign, such as a sidebar that comes, is followed as often. */
const FOLLOW_MS = 400

/**
 * Keeps a card below a control, or above it where that leaves no room, until the result is called. The card gets its
 * place by "left" and "top", its arrow by "--arrow" and "data-side".
 */
export function keepAt(target: HTMLElement, card: HTMLElement): () => void {
  const place = () => {
    const { left, top, bottom, width } = target.getBoundingClientRect()
    const { offsetWidth, offsetHeight } = card
    // On a phone the navigation follows below the page.
    const floor = target.closest('main')?.getBoundingClientRect().bottom ?? innerHeight
    const above = bottom + GAP + offsetHeight + EDGE > floor && top > floor / 2
    const x = within(left, EDGE, innerWidth - offsetWidth - EDGE)
    const y = above ? top - GAP - offsetHeight : bottom + GAP
    card.dataset['side'] = above ? 'top' : 'bottom'
    card.style.left = `${x}px`
    card.style.top = `${within(y, EDGE, floor - offsetHeight - EDGE)}px`
    const middle = left + width / 2 - x - ARROW / 2
    card.style.setProperty('--arrow', `${within(middle, EDGE, offsetWidth - ARROW - EDGE)}px`)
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

const within = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))
