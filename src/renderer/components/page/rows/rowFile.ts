/** What a file brings to a page. */
export interface FileRows<Row> {
  count: number
  /** What was left out, in whole sentences. */
  left: readonly string[]
  /** The page's rows once the file is in. */
  join: (page: readonly Row[]) => readonly Row[]
  /** It only adds to what the page has, even where one of its rows becomes another one. */
  keepsAll?: boolean | undefined
}

/** How a page type writes its rows to a file and reads them back. */
export interface RowFile<Row> {
  format?: 'CSV' | 'JSON' | undefined
  write: (rows: readonly Row[]) => string
  /** Throws a message that can be shown. */
  read: (text: string) => FileRows<Row>
}
