import { createContext } from 'react'

/** Below this width, in px, the rows of a card stand in two lines. */
export const NARROW = 440

/** Styles ask for it by `group-data-narrow/card:`. */
export const NarrowCard = createContext(false)
