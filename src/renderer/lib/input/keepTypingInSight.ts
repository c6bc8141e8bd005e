import { takesText } from './keys'

/** A keyboard on the screen takes its room from the window: the field that it writes into stays in sight. */
export function keepTypingInSight(): void {
  let height = innerHeight
  addEventListener('resize', () => {
    const field = document.activeElement
    if (innerHeight < height && takesText(field)) field?.scrollIntoView({ block: 'nearest' })
    height = innerHeight
  })
}
