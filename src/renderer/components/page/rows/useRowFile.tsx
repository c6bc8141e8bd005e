/*
 * Moves the rows of a page to and from a CSV or JSON file. An import starts with a click on the
 * hidden input, whose change event hands the picked file to `importFile`. The file is read and
 * checked first, then a trial merge counts the user's rows that would disappear. If there are any,
 * the user has to confirm before `importRows` replaces the rows. A failure at any of these steps
 * ends in `showError`.
 */
import { useRef } from 'react'
import { counted } from '@/lib/counted'
import { errorMessage } from '@/lib/server/api'
import { fileName, saveFile } from '@/lib/saveFile'
import type { RecordRow, MutationCallbacks } from '@/workspace/records/types'
import { decodeText } from '../csv/decodeText'
import { csvError, downloadCsv } from '../csv/text'
import type { FileRows, RowFile } from './rowFile'
import type { Questions } from './useQuestions'

interface RowFileOptions<Row> {
  file: RowFile<Row> | undefined
  pageName: string
  /** The page type. */
  name: string
  noun: string
  /** Returns the current rows of the page. */
  read: () => readonly Row[]
  /** Replaces the rows of the page by what `mergeInto` returns. */
  replace: (mergeInto: FileRows<Row>['mergeInto'], callbacks: MutationCallbacks<unknown>) => void
  questions: Omit<Questions, 'dialogs'>
}

const ACCEPTED = { CSV: 'text/csv,.csv', JSON: 'application/json,.json' }

async function readRows<Row>(picked: File, file: RowFile<Row>, plural: string) {
  const text = decodeText(await picked.arrayBuffer())
  // A file without a format counts as CSV here too, so only JSON skips this check.
  const error = file.format === 'JSON' ? null : csvError(text)
  if (error) throw new Error(error)
  const rows = file.read(text)
  if (rows.count === 0) throw new Error(`No ${plural} found in that file.`)
  return rows
}

/** How many of the user's own rows an import would delete. */
function countDeleted(before: readonly RecordRow[], after: readonly RecordRow[]): number {
  const remaining = new Set(after.map(({ id }) => id))
  // Sample rows are not counted. If the page has a, b and the sample s, and the import leaves a
  // and c, the result is 1, for b.
  return before.filter(({ id, isSample }) => !isSample && !remaining.has(id)).length
}

/** Exports the rows of a page to a file, and imports them from one. The page must render `chooser`. */
export function useRowFile<Row extends RecordRow>(options: RowFileOptions<Row>) {
  const { file, pageName, name, noun, read, replace, questions } = options
  const chooser = useRef<HTMLInputElement>(null)
  // This return has to stay below `useRef`, since hooks must run in the same order on every
  // render.
  if (!file) return { chooser: null }
  const { format = 'CSV' } = file
  const plural = `${noun}s`

  const showError = (error: unknown) => {
    const reason = errorMessage(error)
    if (format === 'CSV') questions.explain('Could not import that file', reason)
    else questions.warn(`Could not import that file. ${reason}`)
  }
  const importRows = ({ count, warnings, mergeInto }: FileRows<Row>) => {
    // Read before the replacement, because `onSuccess` compares these rows with the ones that are
    // there afterwards.
    const before = read()
    const onSuccess = () => {
      if (format !== 'CSV') return
      const deleted = countDeleted(before, read())
      const replaced = deleted > 0 ? [`Undo brings back the ${deleted} that it replaced.`] : []
      questions.toast([`Imported ${counted(count, noun)}.`, ...warnings, ...replaced].join(' '))
    }
    const onError: MutationCallbacks<unknown>['onError'] = (error, { discard }) => {
      discard()
      showError(error)
    }
    replace(mergeInto, { onSuccess, onError })
  }
  const importFile = async (picked: File) => {
    try {
      const rows = await readRows(picked, file, plural)
      // `mergeInto` runs here only to count, and its result is thrown away. With `keepsAll` the
      // count is 0 without a merge, so no question is asked.
      const deleted = rows.keepsAll ? 0 : countDeleted(read(), rows.mergeInto(read()))
      if (deleted === 0) {
        importRows(rows)
        return
      }
      const [are, them] = deleted === 1 ? ['is', 'it'] : ['are', 'them']
      // The file may contain less than the page, such as one month of all transactions.
      questions.ask({
        title: 'Replace what is on this page?',
        description: `${counted(deleted, noun)} that ${are} not in this file will be removed. Undo brings ${them} back until you close Nuvra.`,
        confirmLabel: 'Replace',
        onConfirm: () => importRows(rows),
      })
    } catch (error) {
      showError(error)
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
          if (picked) void importFile(picked)
          // Without this reset, picking the same file again would not fire a change event, for
          // example after correcting it.
          target.value = ''
        }}
      />
    ),
  }
}
