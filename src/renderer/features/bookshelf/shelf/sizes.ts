/** All in px. What a card holds never changes its height, so that only the cards in view need to exist. */

const REM = 16

export const GAP = 16

/** How wide the cards of a grid are at least. */
export const CARD_MIN = 10.5 * REM
export const READING_MIN = 23 * REM

export const READING_HEIGHT = 178
/** What stands under a cover. */
const CAPTION = 100

/** How many cards stand side by side in `width`. */
export const columnsIn = (width: number, least: number) =>
  Math.max(1, Math.floor((width + GAP) / (least + GAP)))

/** A card with its cover across its whole width. */
export function shelfCardHeight(width: number): number {
  const columns = columnsIn(width, CARD_MIN)
  return Math.round(((width + GAP) / columns - GAP) * 1.5) + CAPTION
}
