/** What is laid out and can be used. */
const isShown = (element: Element) =>
  element instanceof HTMLElement && element.offsetParent !== null && !element.closest('[inert]')

/** As it is known to its user: without the plus sign or icon before the words. */
function nameOf(element: Element): string {
  const name =
    element.getAttribute('aria-label') ?? element.getAttribute('placeholder') ?? element.textContent
  return name.trim().replace(/^[^\p{L}]+/u, '')
}

/** Tabs and pages in the sidebar bear names that users give. */
const CONTROLS = ':is(button, input, [role=switch]):not([data-name])'

/** The control that a tip speaks of, by a selector in brackets or by its name. */
export function findTarget(target: string | undefined): HTMLElement | null {
  if (!target) return null
  const found = target.startsWith('[')
    ? document.querySelector(target)
    : [...document.querySelectorAll(CONTROLS)].find(
        (element) => nameOf(element) === target && isShown(element),
      )
  return found instanceof HTMLElement && isShown(found) ? found : null
}
