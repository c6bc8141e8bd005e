import type { KeyboardEvent } from 'react'

/**
 * Whether a key belongs to a word that is still being composed (Japanese, Chinese, accents). The Enter that
 * confirms such a word must do nothing else.
 */
export function isComposing(event: KeyboardEvent): boolean {
  // WebKit ends the composition before it reports the key; the old code is then the only sign.
  // eslint-disable-next-line @typescript-eslint/no-deprecated
  return event.nativeEvent.isComposing || event.keyCode === 229
}
