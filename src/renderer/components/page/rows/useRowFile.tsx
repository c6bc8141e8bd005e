import { useRef } from 'react'
import { counted } from '@/lib/counted'
import { errorMessage } from '@/lib/server/api'
import { fileName, saveFile } from '@/lib/saveFile'
import type { RecordRow, MutationCallbacks } from '@/workspace/records/types'
import { decodeText } from '../csv/decodeText'
import { csvFault, downloadCsv } from '../csv/text'
import type { FileRows, RowFile } from './rowFile'
import type { Questions } from './useQuestions'

interface RowFileOptions<Row> {
  file: RowFile<Row> | undefined
  pageName: string
  /** "tasks" */
  name: string
  noun: string
  /** The rows at this moment. */
  read: () => readonly Row[]
  /** Gives the page the rows of a file. */
  replace: (join: FileRows<Row>['join'], callbacks: MutationCallbacks<unknown>) => void
  questions: Omit<Questions, 'dialogs'>
}

const ACCEPTED = { CSV: 'text/csv,.csv', JSON: 'application/json,.json' }

/** In ms. A script that brings a file and waits for what the page says of it would take an earlier question for that. */
const QUESTION_DELAY = 100

async function readRows<Row>(picked: File, file: RowFile<Row>, plural: string) {
  const text = decodeText(await picked.arrayBuffer())
  const fault = file.format === 'JSON' ? null : csvFault(text)
  if (fault) throw new Error(fault)
  const rows = file.read(text)
  if (rows.count === 0) throw new Error(`No ${plural} found in that file.`)
  return rows
}

/** How many of the user's own rows are not among the later ones. */
function countGone(before: readonly RecordRow[], after: readonly RecordRow[]): number {
  const kept = new Set(after.map(({ id }) => id))
  return before.filter(({ id, isSample }) => !isSample && !kept.has(id)).length
}

/** A page's rows as a file, and a file as the page's rows. `chooser` belongs into the page's tree. */
export function useRowFile<Row extends RecordRow>(options: RowFileOptions<Row>) {
  const { file, pageName, name, noun, read, replace, questions } = options
  const chooser = useRef<HTMLInputElement>(null)
  if (!file) return { chooser: null }
  const { format = 'CSV' } = file
  const plural = `${noun}s`

  const refuse = (error: unknown) => {
    const reason = errorMessage(error)
    if (format === 'CSV') questions.explain('Could not import that file', reason)
    else questions.warn(`Could not import that file. ${reason}`)
  }
  const put = ({ count, left, join }: FileRows<Row>) => {
    const before = read()
    const onSuccess = () => {
      if (format !== 'CSV') return
      const gone = countGone(before, read())
      const replaced = gone > 0 ? [`Undo brings back the ${gone} that it replaced.`] : []
      questions.toast([`Imported ${counted(count, noun)}.`, ...left, ...replaced].join(' '))
    }
    replace(join, { onSuccess, onError: refuse })
  }
  const take = async (picked: File) => {
    try {
      const rows = await readRows(picked, file, plural)
      const gone = rows.keepsAll ? 0 : countGone(read(), rows.join(read()))
      if (gone === 0) {
        put(rows)
        return
      }
      const [are, them] = gone === 1 ? ['is', 'it'] : ['are', 'them']
      // Somebody may bring one month's file to a whole ledger.
      const ask = () =>
        questions.ask({
          title: 'Replace what is on this page?',
          description: `${counted(gone, noun)} that ${are} not in this file will be removed. Undo brings ${them} back until you close Nuvra.`,
          confirmLabel: 'Replace',
          onConfirm: () => put(rows),
        })
      setTimeout(ask, QUESTION_DELAY)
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
