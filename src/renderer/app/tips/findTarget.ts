/** Whether an element is visible and can be used. */
const isShown = (element: Element) =>
  element instanceof HTMLElement && element.offsetParent !== null && !element.closest('[inert]')

/** Returns the name that the user sees, without a plus sign or icon before it. */
function nameOf(element: Element): string {
  const name =
    element.getAttribute('aria-label') ?? element.getAttribute('placeholder') ?? element.textContent
  return name.trim().replace(/^[^\p{L}]+/u, '')
}

/**
 * Without tabs and the pages in the sidebar: users choose their names, which could be the same as that of a control.
 */
const CONTROLS = ':is(button, input, [role=switch]):not([data-name])'

/** Finds the control to which a tip points, by a selector in brackets or by its name. */
export function findTarget(target: string | undefined): HTMLElement | null {
  if (!target) return null
  const found = target.startsWith('[')
    ? document.querySelector(target)
    : [...document.querySelectorAll(CONTROLS)].find(
        (element) => nameOf(element) === target && isShown(element),
      )
  return found instanceof HTMLElement && isShown(found) ? found : null
}
