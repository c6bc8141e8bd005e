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
    else if (innerHeight < height && takesText(field)) {
      root.dataset['keyboard'] = ''
      field?.scrollIntoView({ block: 'nearest' })
    }
    height = innerHeight
  })
}
