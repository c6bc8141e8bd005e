import { isCovered, takesText } from './keys'

const DRAWER = '[data-drawer]:not([inert])'

/**
 * The browser's way back takes away what lies over the page before it leaves the page, as on a phone; what was typed
 * there is written. Browsers that cannot be asked to stay go back at once.
 */
export function closeOnBack(): void {
  // Not every browser has it.
  const { navigation } = window as Partial<Pick<Window, 'navigation'>>
  navigation?.addEventListener('navigate', (event) => {
    if (event.navigationType !== 'traverse' || !event.cancelable) return
    if (!isCovered() && !document.querySelector(DRAWER)) return
    event.preventDefault()
    // Small lists hear the key only from within. A text would take back what has just been written.
    let hearer = document.activeElement
    if (hearer instanceof HTMLElement && takesText(hearer)) {
      const { parentElement } = hearer
      hearer.blur()
      hearer = parentElement
    }
    if (!hearer?.isConnected) hearer = document.body
    const { dataset } = document.documentElement
    const { pointer } = dataset
    hearer.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }))
    // No real key was pressed, so rings stay hidden where they were.
    if (pointer !== undefined) dataset['pointer'] = pointer
  })
}
