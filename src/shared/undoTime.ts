/** How long undo can restore deleted rows, in milliseconds. A window may stay open for this long. */
export const UNDO_TIME = 30 * 24 * 60 * 60 * 1000
