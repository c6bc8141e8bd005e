import { emptyBlock, emptySheet, type Note } from '../model'

/**
 * Adds the sheet or the blocks that a stored note may lack, so that there is a place to write. Their ids are always the
 * same, since this runs every time the note is read.
 */
export function ensureBlocks(note: Note): Note {
  const empty = (sheetId: string) => [emptyBlock('text', { id: `b-${sheetId}` })]
  if (note.sheets.length === 0)
    return { ...note, sheets: [{ ...emptySheet('Sheet 1', empty('1')), id: 'sh-1' }] }
  if (note.sheets.every(({ blocks }) => blocks.length > 0)) return note
  const sheets = note.sheets.map((sheet) =>
    sheet.blocks.length > 0 ? sheet : { ...sheet, blocks: empty(sheet.id) },
  )
  return { ...note, sheets }
}
