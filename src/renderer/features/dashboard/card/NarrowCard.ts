import { createContext } from 'react'

/** A card that is narrower than this, in px, shows each row in two lines. */
export const NARROW = 440

/** Whether the card is narrow. Styles use `group-data-narrow/card:` instead. */
export const NarrowCard = createContext(false)
