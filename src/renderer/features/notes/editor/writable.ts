import { emptyBlock, emptySheet, type Note } from '../model'

/**
 * The note with a place to write in: others may store notes without sheets, and sheets without blocks. Always the same
 * ids, since this is made anew whenever the note is read.
 */
export function writable(note: Note): Note {
  const empty = (sheetId: string) => [emptyBlock('text', { id: `b-${sheetId}` })]
  if (note.sheets.length === 0)
    return { ...note, sheets: [{ ...emptySheet('Sheet 1', empty('1')), id: 'sh-1' }] }
  if (note.sheets.every(({ blocks }) => blocks.length > 0)) return note
  const sheets = note.sheets.map((sheet) =>
    sheet.blocks.length > 0 ? sheet : { ...sheet, blocks: empty(sheet.id) },
  )
  return { ...note, sheets }
}
