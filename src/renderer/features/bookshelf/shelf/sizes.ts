/**
 * All sizes are in px. The height of a card does not depend on its content, so the list can render only the cards in
 * view.
 */

const REM = 16

export const GAP = 16

/** The minimum width of a card. */
export const CARD_MIN = 10.5 * REM
export const READING_MIN = 23 * REM

export const READING_HEIGHT = 178
/** The height of the texts below a cover. */
const CAPTION = 100

/** How many columns fit into `width`. */
export const columnsIn = (width: number, minWidth: number) =>
  Math.max(1, Math.floor((width + GAP) / (minWidth + GAP)))

/** The height of a card whose cover is as wide as the card. */
export function shelfCardHeight(width: number): number {
  const columns = columnsIn(width, CARD_MIN)
  return Math.round(((width + GAP) / columns - GAP) * 1.5) + CAPTION
}
