/** The result of reading a file for import. */
export interface FileRows<Row> {
  count: number
  /** Whole sentences about what could not be read. */
  warnings: readonly string[]
  /** Returns all rows that the page has after the import. */
  mergeInto: (page: readonly Row[]) => readonly Row[]
  /** The import deletes nothing, so the user need not confirm it, even if some rows get new ids. */
  keepsAll?: boolean | undefined
}

/** How a page type writes its rows to a file and reads them back. */
export interface RowFile<Row> {
  format?: 'CSV' | 'JSON' | undefined
  write: (rows: readonly Row[]) => string
  /** Throws an error whose message can be shown to the user. */
  read: (text: string) => FileRows<Row>
}
