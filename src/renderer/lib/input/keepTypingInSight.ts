import { takesText } from './keys'

/**
 * A keyboard on the screen takes its room from the window: the field that it writes into stays in sight. Meanwhile the
 * root has the attribute `data-keyboard`, for what can go to leave more room.
 */
export function keepTypingInSight(): void {
  const root = document.documentElement
  let height = innerHeight
  addEventListener('resize', () => {
    const field = document.activeElement
    if (innerHeight > height) delete root.dataset['keyboard']
    else if (innerHeight < height && field && takesText(field)) {
      root.dataset['keyboard'] = ''
      // A long text may not fit, but its end does, where most of the writing is done.
      const atEnd = field instanceof HTMLTextAreaElement && field.selectionEnd === field.value.length
      const below = field.getBoundingClientRect().bottom > innerHeight
      field.scrollIntoView({ block: atEnd && below ? 'end' : 'nearest' })
    }
    height = innerHeight
  })
}
