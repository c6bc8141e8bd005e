import { cardSize, type NoteSettings } from '../settings'

const REM = 16

/** The room between two cards, in px. */
export const GAP = 14

/** Every card of a size is equally high, in px, whatever its note holds. */
export function cardHeight(size: NoteSettings['cardSize']): number {
  const { min, body } = cardSize(size)
  return Math.round((min * 0.78 + body * 1.4) * REM)
}

/** How many cards stand side by side in `width` px. */
export const columnsIn = (width: number, size: NoteSettings['cardSize']) =>
  Math.max(1, Math.floor((width + GAP) / (cardSize(size).min * REM + GAP)))
