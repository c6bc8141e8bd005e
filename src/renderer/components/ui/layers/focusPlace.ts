import { isKeyboardInUse } from '@/lib/input/focusedByKey'

const STOPS = ':is(a[href], button, input, textarea, [tabindex]):not(:disabled, [tabindex="-1"])'

/**
 * Gives an element the focus and answers whether it has it now: hidden ones refuse it. The keys go on in sight, also
 * where an edit has moved the element away; whoever clicks sees nothing move.
 */
function takesFocus(element: Element | null, preventScroll = !isKeyboardInUse()): boolean {
  if (!(element instanceof HTMLElement) || element.matches(':disabled')) return false
  element.focus({ preventScroll })
  return document.activeElement === element
}

/** Focuses what is no control. Were it to stay able to take the focus, every click inside would give it there. */
export function focusRegion(region: Element | null): boolean {
  if (!(region instanceof HTMLElement)) return false
  if (region.hasAttribute('tabindex')) return takesFocus(region, true)
  region.tabIndex = -1
  region.style.outline = 'none'
  const restore = () => {
    region.removeAttribute('tabindex')
    region.style.outline = ''
  }
  const taken = takesFocus(region, true)
  if (taken) region.addEventListener('blur', restore, { once: true })
  else restore()
  return taken
}

/** An event that was moved to another day is drawn by another element. */
function drawnAnew(element: Element | null): Element | null {
  const id = element?.getAttribute('data-event')
  return id ? document.querySelector(`[data-event="${CSS.escape(id)}"]`) : null
}

/**
 * Remembers where an element stands. The function it answers gives the focus back there: to the element, or to what
 * has taken its place when it is gone, such as the next row of a list, or else to what stands nearest.
 */
export function nearestTo(element: Element | null): () => void {
  const way: { parent: Element; index: number }[] = []
  for (let at = element; at?.parentElement; at = at.parentElement) {
    // Layers come and go in the body, and none takes the place of another.
    if (at.parentElement === document.body) break
    way.push({ parent: at.parentElement, index: [...at.parentElement.children].indexOf(at) })
  }

  return () => {
    if (takesFocus(element) || takesFocus(drawnAnew(element))) return
    for (const { parent, index } of way.filter(({ parent }) => parent.isConnected)) {
      const children = [...parent.children]
      const near = [...children.slice(index), ...children.slice(0, index).reverse()]
      const stops = near.flatMap((child) => [child, ...child.querySelectorAll(STOPS)])
      if (stops.some((stop) => stop.matches(STOPS) && takesFocus(stop))) return
    }
  }
}

/** The ways back from layers. What opens out of a dialog or popover may outlive it. */
const origins = new WeakMap<Element, () => void>()

export function setOrigin(layer: Element | null, giveBack: () => void): void {
  if (layer) origins.set(layer, giveBack)
}

/**
 * The same for as long as no other page is open: that one is begun at its top. From within a layer that has closed
 * meanwhile, it leads to where the focus was before that layer.
 */
export function wayBackTo(element: Element | null): () => void {
  const address = location.hash
  const giveBack = nearestTo(element)
  const layer = element?.closest('[role=dialog]')
  return () => {
    if (location.hash !== address) {
      focusRegion(document.querySelector('main'))
      return
    }
    const isOpen = !layer || (layer.isConnected && layer.matches('[data-state=open]'))
    const before = isOpen ? undefined : origins.get(layer)
    ;(before ?? giveBack)()
  }
}
