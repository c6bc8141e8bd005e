import { queryOptions, useQuery } from '@tanstack/react-query'
import { rowPrecondition } from '../../../shared/fingerprint.ts'
import { textOr } from '@/lib/readers'
import { api } from '@/lib/server/api'
import { readQuery } from '@/lib/server/readQuery'
import { useAuth } from '@/lib/server/auth'
import { queryClient } from '@/lib/queryClient'
import type { CollectionOptions } from '@/workspace/records/options'
import { createRowCollection, type RowCollection } from '@/workspace/records/rowCollection'
import { rowPath, wiresOf, withIdempotencyKey } from '@/workspace/records/wire/rest'
import { reuseRows } from '@/workspace/records/rows'
import type { RecordProvider } from '@/workspace/records/types'
import { asId, field, wireForm, words, type Wire } from '@/workspace/records/wire/wireForm'
import type { Capture } from './model'

const PATH = '/api/captures/'
const queryKey = ['quick-capture']

const form = wireForm<Capture>({
  title: words('title'),
  body: words('body'),
  pinned: field('pinned', false),
  triagedTo: {
    read: ({ triaged_to, triaged_to_name }) =>
      triaged_to ? { pageId: asId(triaged_to), pageName: textOr('')(triaged_to_name) } : null,
    sent: { triaged_to: (target) => target?.pageId ?? null },
  },
})

const { toWire, toWirePatch, fromWire } = form

const notSupported = () => Promise.reject(new Error('Captures are written one by one'))

/** Captures are one list without pages. It is never replaced as a whole, and has no example rows to fetch. */
export const provider: RecordProvider<Capture> = {
  list: () => readQuery(queryKey, PATH, (response) => wiresOf(response).map(fromWire)),
  create: async (_, capture, key) =>
    fromWire(await api.post<Wire>(withIdempotencyKey(PATH, key), toWire(capture))),
  async update(_, id, patch, base) {
    const body = toWirePatch(patch)
    return fromWire(
      await api.patch<Wire>(
        rowPath(PATH, id) + (base ? rowPrecondition(toWire(base), body, form.words) : ''),
        body,
      ),
    )
  },
  async delete(_, id) {
    await api.delete(rowPath(PATH, id))
    return id
  },
  replace: notSupported,
  sample: notSupported,
}

const options: CollectionOptions<Capture> = {
  noun: 'capture',
  pageId: '',
  queryKey,
  ...form,
  provider,
  newFirst: true,
  pageOf: () => captures,
}

/** The captures of the user. Writes are optimistic and survive a restart, like those to the rows of a page. */
export const captures: RowCollection<Capture> = createRowCollection(options)

/** Returns a callback that marks a capture as filed, for when another page has stored the whole capture. */
export const markAsFiled = (id: string) => (triagedTo: NonNullable<Capture['triagedTo']>) =>
  captures.update.mutate({ id, patch: { triagedTo } })

export const capturesQuery = queryOptions({
  queryKey,
  queryFn: captures.read,
  structuralSharing: (before, rows): unknown => reuseRows(before as Capture[] | undefined, rows as Capture[]),
})

export function useCaptures() {
  const signedIn = useAuth().status === 'signed-in'
  return useQuery({ ...capturesQuery, enabled: signedIn }, queryClient)
}
