import { cardSize, type NoteSettings } from '../settings'

const REM = 16

/** The gap between two cards in px. */
export const GAP = 14

/** The height of a card in px. It depends only on the card size, not on the note. */
export function cardHeight(size: NoteSettings['cardSize']): number {
  const { min, body } = cardSize(size)
  return Math.round((min * 0.78 + body * 1.4) * REM)
}

/** How many cards fit side by side into `width` px. */
export const columnsIn = (width: number, size: NoteSettings['cardSize']) =>
  Math.max(1, Math.floor((width + GAP) / (cardSize(size).min * REM + GAP)))
