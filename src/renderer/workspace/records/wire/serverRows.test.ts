/*
 * Sends a row with the server's default values through the conversion of each page type and back.
 * A server field that the client does not know would be missing from the request body.
 */
import { expect, test, vi } from 'vitest'
import { recordsOf } from '@/app/features'
import { PAGE_TYPES } from '@/workspace/pageTypes'
import { rowTypes } from '../../../../server/rows/rowTypes.ts'

const withRows = PAGE_TYPES.filter(({ id }) => recordsOf(id))

test.each(withRows)('rows on $label pages keep every field that the server has', async ({ id }) => {
  const fields = Object.entries(rowTypes.find(({ name }) => name === id)?.fields ?? {})
  const stored = Object.fromEntries(fields.map(([key, { absent }]) => [key, absent]))
  const request = vi.fn(() => Promise.resolve(Response.json({})))
  vi.stubGlobal('fetch', request)
  const records = await recordsOf(id)?.()
  // The id is read but never sent, so `x` does not appear in the expected body.
  await records?.provider.create('p', records.fromWire({ ...stored, id: 'x' }))
  const [, { body }] = request.mock.calls[0] as unknown as [string, { body: string }]
  expect(JSON.parse(body)).toEqual({ ...stored, is_sample: false, page: 'p' })
})
