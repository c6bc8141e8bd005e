/*
 * Checks that `readQuery` reuses its last result when the server reports no change, and falls back
 * to a full read otherwise. The stubbed `fetch` plays a server with ETags, controlled by `data`
 * and `server`, and logs the tag it receives from each request in `requests`.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { queryClient } from '../queryClient'
import { readQuery } from './readQuery'

const queryKey = ['list', 'p1']

let data: unknown
/** Whether the server sends ETags, and whether it accepts them from other origins. */
let server: { sends: boolean; accepts: boolean }
let requests: (string | undefined)[]

/**
 * With structural sharing, equal data would keep its old identity and the `toBe` checks would
 * prove nothing. A stale time of 0 makes each read call the server.
 */
const read = () =>
  queryClient.query({
    queryKey,
    queryFn: () => readQuery(queryKey, '/api/list/', (response) => ({ rows: response })),
    structuralSharing: false,
    staleTime: 0,
  })

beforeEach(() => {
  queryClient.clear()
  data = [{ id: 'a' }]
  server = { sends: true, accepts: true }
  requests = []
  vi.stubGlobal('fetch', (_: string, { headers }: { headers: Record<string, string> }) => {
    const known = headers['If-None-Match']
    requests.push(known)
    if (known && !server.accepts) return Promise.reject(new TypeError('Failed to fetch'))
    // The tag is the length of the JSON: 12 for one row, 23 for two. Different data of equal
    // length would count as unchanged.
    const etag = `W/"${JSON.stringify(data).length}"`
    if (known === etag) return Promise.resolve(new Response(null, { status: 304 }))
    return Promise.resolve(
      new Response(JSON.stringify(data), { headers: server.sends ? { ETag: etag } : {} }),
    )
  })
})

it('resolves to the same result while nothing has changed, and to the new data afterwards', async () => {
  const first = await read()
  expect(first).toEqual({ rows: [{ id: 'a' }] })
  expect(await read()).toBe(first)
  data = [{ id: 'a' }, { id: 'b' }]
  const second = await read()
  expect(second).toEqual({ rows: data })
  expect(await read()).toBe(second)
  expect(requests).toEqual([undefined, 'W/"12"', 'W/"12"', 'W/"23"'])
})

it("resolves to the server's data even if the cached data has been changed since", async () => {
  const first = await read()
  queryClient.setQueryData(queryKey, { rows: 'not stored yet' })
  // The 304 leads back to the result stored beside the query, not to the edited cache entry.
  expect(await read()).toBe(first)
})

it.each([
  ['sends no ETags', { sends: false, accepts: true }, [undefined, undefined]],
  ['refuses the header', { sends: true, accepts: false }, [undefined, 'W/"12"', undefined]],
])('reads everything from a server that %s', async (_, kind, expected) => {
  server = kind
  await read()
  expect(await read()).toEqual({ rows: data })
  // In the second case the rejected request is repeated without the tag, so two reads make three
  // requests.
  expect(requests).toEqual(expected)
})

it('forgets the data with the query, as when the user signs out', async () => {
  await read()
  // The next read creates a new Query object, for which no last response is stored, so no tag is
  // sent.
  queryClient.clear()
  expect(await read()).toEqual({ rows: data })
  expect(requests).toEqual([undefined, undefined])
})
