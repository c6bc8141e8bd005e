import { queryOptions, useQuery } from '@tanstack/react-query'
import { overRow } from '../../../shared/fingerprint.ts'
import { api } from '@/lib/server/api'
import { useAuth } from '@/lib/server/auth'
import { queryClient } from '@/lib/queryClient'
import { pickProvider } from '@/workspace/provider'
import type { PageOptions } from '@/workspace/records/options'
import { createPage, type RecordPage } from '@/workspace/records/page'
import { rowPath, withKey } from '@/workspace/records/wire/rest'
import { keepRows } from '@/workspace/records/rows'
import { asId, or, orWords, wireForm, type Wire } from '@/workspace/records/wire/wireForm'
import { localCaptures } from './local'
import type { Capture } from './model'

/** The one list of captures: no page, no bulk replace and no example rows to fetch. */
export interface CaptureProvider {
  listCaptures: () => Promise<Capture[]>
  /** Answers the stored capture, which has an id of its own. */
  createCapture: (capture: Capture, key?: string) => Promise<Capture>
  /** `over`: the capture that the patch was made from, where words in it must not get lost. */
  updateCapture: (id: string, patch: Partial<Capture>, over?: Capture) => Promise<Capture | null>
  deleteCapture: (id: string) => Promise<string>
  /** There are captures and all of them are examples. */
  isAllSample: () => Promise<boolean>
}

const PATH = '/api/captures/'

const { toWire, toWirePatch, fromWire, written, words } = wireForm<Capture>(
  (set) => {
    set('title', 'title', orWords)
    set('body', 'body', orWords)
    set('pinned', 'pinned', Boolean)
    set('triaged_to', 'triagedTo', (target) => target?.pageId ?? null)
  },
  (wire) => ({
    id: asId(wire.id),
    title: or(wire.title, ''),
    body: or(wire.body, ''),
    pinned: Boolean(wire.pinned),
    createdAt: wire.created_at as string,
    triagedTo: wire.triaged_to
      ? { pageId: asId(wire.triaged_to), pageName: or(wire.triaged_to_name, '') }
      : null,
    isSample: Boolean(wire.is_sample),
  }),
)

export const apiProvider: CaptureProvider = {
  async listCaptures() {
    const reply = await api.get<Wire[] | { results: Wire[] }>(PATH)
    return (Array.isArray(reply) ? reply : reply.results).map(fromWire)
  },
  createCapture: async (capture, key) => fromWire(await api.post<Wire>(withKey(PATH, key), toWire(capture))),
  async updateCapture(id, patch, over) {
    const body = toWirePatch(patch)
    return fromWire(
      await api.patch<Wire>(rowPath(PATH, id) + (over ? overRow(toWire(over), body, words) : ''), body),
    )
  },
  async deleteCapture(id) {
    await api.delete(rowPath(PATH, id))
    return id
  },
  isAllSample: async () =>
    Boolean((await api.get<{ all_sample?: unknown }>(`${PATH}sample-state/`)).all_sample),
}

export const mock = localCaptures
export const provider = pickProvider('quickCapture', { mock, api: apiProvider })
const requiresAuth = provider === apiProvider

const oneByOne = () => Promise.reject(new Error('Captures are written one by one'))
const queryKey = ['quick-capture']

const options: PageOptions<Capture> = {
  noun: 'capture',
  pageId: '',
  queryKey,
  written,
  toWire,
  fromWire,
  provider: {
    list: provider.listCaptures,
    create: (_, capture, key) => provider.createCapture(capture, key),
    update: (_, id, patch, over) => provider.updateCapture(id, patch, over),
    delete: (_, id) => provider.deleteCapture(id),
    replace: oneByOne,
    sample: oneByOne,
  },
  newFirst: true,
  pageOf: () => captures,
}

/** The user's captures; writes show at once and last, as those to the rows of a page do. */
export const captures: RecordPage<Capture> = createPage(options)

/** A capture was sent to a page as a whole, and is there. */
export const noteFiled = (id: string) => (triagedTo: NonNullable<Capture['triagedTo']>) =>
  captures.update.mutate({ id, patch: { triagedTo } })

export const capturesQuery = queryOptions({
  queryKey,
  queryFn: captures.read,
  structuralSharing: (before, rows): unknown => keepRows(before as Capture[] | undefined, rows as Capture[]),
})

export function useCaptures() {
  const signedIn = useAuth().status === 'signed-in'
  return useQuery({ ...capturesQuery, enabled: signedIn || !requiresAuth }, queryClient)
}
export const useCreateCapture = () => captures.create
export const useUpdateCapture = () => captures.update
export const useDeleteCapture = () => captures.delete
