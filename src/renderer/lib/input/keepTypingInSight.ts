import { takesText } from './keys'

/**
 * When an on-screen keyboard makes the window smaller, scrolls the focused text field into view. Meanwhile the root has
 * the attribute `data-keyboard`, so that styles can hide other things.
 */
export function keepTypingInSight(): void {
  const root = document.documentElement
  let height = innerHeight
  addEventListener('resize', () => {
    const field = document.activeElement
    if (innerHeight > height) delete root.dataset['keyboard']
    else if (innerHeight < height && field && takesText(field)) {
      root.dataset['keyboard'] = ''
      // A long text may not fit. If the user is writing at its end, that end is shown.
      const atEnd = field instanceof HTMLTextAreaElement && field.selectionEnd === field.value.length
      const below = field.getBoundingClientRect().bottom > innerHeight
      field.scrollIntoView({ block: atEnd && below ? 'end' : 'nearest' })
    }
    height = innerHeight
  })
}
