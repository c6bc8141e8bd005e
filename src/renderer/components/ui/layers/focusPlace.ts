const FOCUSABLE =
  'a[href], button:not(:disabled), input:not(:disabled), textarea:not(:disabled), [tabindex]:not([tabindex="-1"])'

/**
 * Remembers where an element stands. The function it answers gives the focus back there: to the element, or to what
 * has taken its place when it is gone, such as the next row of a list.
 */
export function placeOf(element: Element | null): () => void {
  const address = location.hash
  const way: { parent: Element; index: number }[] = []
  for (let at = element; at?.parentElement; at = at.parentElement) {
    // Layers come and go in the body, and none takes the place of another.
    if (at.parentElement === document.body) break
    way.push({ parent: at.parentElement, index: [...at.parentElement.children].indexOf(at) })
  }

  return () => {
    // Another page has places of its own.
    if (location.hash !== address) return
    const place = way.find(({ parent }) => parent.isConnected)
    const successor = place?.parent.children[place.index] ?? place?.parent.lastElementChild
    const target = element?.isConnected
      ? element
      : successor?.matches(FOCUSABLE)
        ? successor
        : successor?.querySelector(FOCUSABLE)
    if (target instanceof HTMLElement) target.focus({ preventScroll: true })
  }
}
