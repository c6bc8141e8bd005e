import { isKeyboardInUse } from '@/lib/input/focusedByKey'

const STOPS = ':is(a[href], button, input, textarea, [tabindex]):not(:disabled, [tabindex="-1"])'

/**
 * Focuses an element, and returns whether that worked: hidden elements cannot take the focus. For keyboard users it is
 * scrolled into view; after a click nothing scrolls.
 */
function tryFocus(element: Element | null, preventScroll = !isKeyboardInUse()): boolean {
  if (!(element instanceof HTMLElement) || element.matches(':disabled')) return false
  element.focus({ preventScroll })
  return document.activeElement === element
}

/**
 * Focuses an element that is not a control, such as the page. It has a `tabindex` only while it has the focus:
 * otherwise every click inside would focus it.
 */
export function focusRegion(region: Element | null): boolean {
  if (!(region instanceof HTMLElement)) return false
  if (region.hasAttribute('tabindex')) return tryFocus(region, true)
  region.tabIndex = -1
  region.style.outline = 'none'
  const restore = () => {
    region.removeAttribute('tabindex')
    region.style.outline = ''
  }
  const hasFocus = tryFocus(region, true)
  if (hasFocus) region.addEventListener('blur', restore, { once: true })
  else restore()
  return hasFocus
}

/** The new element of a calendar event that was moved to another day. */
function movedEvent(element: Element | null): Element | null {
  const id = element?.getAttribute('data-event')
  return id ? document.querySelector(`[data-event="${CSS.escape(id)}"]`) : null
}

/**
 * Remembers where an element is in the DOM. The returned function focuses it or, if it has been removed, the control
 * that is nearest to its old position, such as one in the next row of a list.
 */
export function createNearestFocus(element: Element | null): () => void {
  const ancestors: { parent: Element; index: number }[] = []
  for (let at = element; at?.parentElement; at = at.parentElement) {
    // Layers are children of the body. When one is removed, the next one does not replace it.
    if (at.parentElement === document.body) break
    ancestors.push({ parent: at.parentElement, index: [...at.parentElement.children].indexOf(at) })
  }

  return () => {
    if (tryFocus(element) || tryFocus(movedEvent(element))) return
    for (const { parent, index } of ancestors.filter(({ parent }) => parent.isConnected)) {
      const children = [...parent.children]
      const near = [...children.slice(index), ...children.slice(0, index).reverse()]
      const stops = near.flatMap((child) => [child, ...child.querySelectorAll(STOPS)])
      if (stops.some((stop) => stop.matches(STOPS) && tryFocus(stop))) return
    }
  }
}

/**
 * For each layer, the function that returns the focus to where it was before the layer opened. A layer that was opened
 * from another one may outlive it.
 */
const focusReturns = new WeakMap<Element, () => void>()

export function setFocusReturn(layer: Element | null, returnFocus: () => void): void {
  if (layer) focusReturns.set(layer, returnFocus)
}

/**
 * Like `createNearestFocus`, with two exceptions. If another page is open by then, that page gets the focus. If the
 * element was in a layer that has closed since, the focus returns to where it was before that layer opened.
 */
export function createFocusReturn(element: Element | null): () => void {
  const address = location.hash
  const focusNearest = createNearestFocus(element)
  const layer = element?.closest('[role=dialog]')
  return () => {
    if (location.hash !== address) {
      focusRegion(document.querySelector('main'))
      return
    }
    const isOpen = !layer || (layer.isConnected && layer.matches('[data-state=open]'))
    const before = isOpen ? undefined : focusReturns.get(layer)
    ;(before ?? focusNearest)()
  }
}
