import { downloadCsv } from '../csv'

/** How a page type writes its rows to a file and reads them back. */
export interface RowFile<Row> {
  format?: 'CSV' | 'JSON' | undefined
  write: (rows: readonly Row[]) => string
  /** Answers the page's complete new list, or throws a message that can be shown. */
  read: (text: string, rows: readonly Row[]) => readonly Row[]
}

export const ACCEPTED = { CSV: 'text/csv,.csv', JSON: 'application/json,.json' }

/** Any other character set would come out garbled, and be saved like that. */
export async function readText(file: File): Promise<string> {
  const bytes = await file.arrayBuffer()
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    throw new Error('That file is not UTF-8 text. Save it as UTF-8 and try again.')
  }
}

export function download(format: 'CSV' | 'JSON', pageName: string, fallback: string, text: string): void {
  if (format === 'CSV') {
    downloadCsv(pageName, text)
    return
  }
  const url = URL.createObjectURL(new Blob([text], { type: 'application/json' }))
  const link = document.createElement('a')
  link.href = url
  link.download = `${pageName.toLowerCase().replace(/\s+/g, '-') || fallback}.json`
  document.body.append(link)
  link.click()
  link.remove()
  // The download starts after this task; an address revoked now would give an empty file.
  setTimeout(() => URL.revokeObjectURL(url), 10_000)
}
