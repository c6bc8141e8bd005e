/** How long what was deleted can be brought back by undo, in ms: a window may stay open for as long. */
export const UNDO_TIME = 30 * 24 * 60 * 60 * 1000
