import { useRef } from 'react'
import { errorMessage } from '@/lib/server/api'
import { fileName, saveFile } from '@/lib/saveFile'
import type { WriteCallbacks } from '@/workspace/records/types'
import { csvFault, downloadCsv } from '../csv'
import type { Questions } from './useQuestions'

/** How a page type writes its rows to a file and reads them back. */
export interface RowFile<Row> {
  format?: 'CSV' | 'JSON' | undefined
  write: (rows: readonly Row[]) => string
  /** Answers the rows that take the place of the page's own, or throws a message that can be shown. */
  read: (text: string, rows: readonly Row[]) => readonly Row[]
  /** What is read follows the page's own rows instead. */
  adds?: boolean | undefined
}

interface RowFileOptions<Row> {
  file: RowFile<Row> | undefined
  pageName: string
  /** "tasks" */
  name: string
  noun: string
  /** The rows at this moment. */
  read: () => readonly Row[]
  /** Gives the page the rows of a file. */
  replace: (rows: readonly Row[], callbacks: WriteCallbacks<unknown>) => void
  questions: Pick<Questions, 'explain' | 'toast'>
}

const ACCEPTED = { CSV: 'text/csv,.csv', JSON: 'application/json,.json' }

/** Any other character set would come out garbled, and be saved like that. */
async function readText(file: File): Promise<string> {
  const bytes = await file.arrayBuffer()
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(bytes)
    // UTF-16 passes for UTF-8 where it has no mark at its start, with a zero beside every letter.
    if (!text.includes('\0')) return text
  } catch {
    // Told in the same words.
  }
  throw new Error('That file is not UTF-8 text. Save it as UTF-8 and try again.')
}

async function readRows<Row>(picked: File, file: RowFile<Row>, read: () => readonly Row[], plural: string) {
  const text = await readText(picked)
  const fault = file.format === 'JSON' ? null : csvFault(text)
  if (fault) throw new Error(fault)
  const rows = file.read(text, read())
  if (rows.length === 0) throw new Error(`No ${plural} found in that file.`)
  return rows
}

/** A page's rows as a file, and a file as the page's rows. `chooser` belongs into the page's tree. */
export function useRowFile<Row>(options: RowFileOptions<Row>) {
  const { file, pageName, name, noun, read, replace, questions } = options
  const chooser = useRef<HTMLInputElement>(null)
  if (!file) return { chooser: null }
  const { format = 'CSV' } = file
  const plural = `${noun}s`

  const refuse = (error: unknown) => {
    const reason = errorMessage(error)
    if (format === 'CSV') questions.explain('Could not import that file', reason)
    else questions.toast(`Could not import that file. ${reason}`)
  }
  const take = async (picked: File) => {
    try {
      const rows = await readRows(picked, file, read, plural)
      const onSuccess = () => {
        if (format === 'CSV') questions.toast(`Imported ${rows.length} ${rows.length === 1 ? noun : plural}.`)
      }
      replace(rows, { onSuccess, onError: refuse })
    } catch (error) {
      refuse(error)
    }
  }

  return {
    format,
    onExport() {
      const text = file.write(read())
      if (format === 'CSV') downloadCsv(pageName, text)
      else saveFile(`${fileName(pageName, name)}.json`, 'application/json', text)
    },
    onImport: () => chooser.current?.click(),
    chooser: (
      <input
        ref={chooser}
        type="file"
        accept={ACCEPTED[format]}
        hidden
        onChange={({ target }) => {
          const picked = target.files?.[0]
          if (picked) void take(picked)
          target.value = ''
        }}
      />
    ),
  }
}
