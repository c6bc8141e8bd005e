import { expect, test, vi } from 'vitest'
import { recordsOf } from '@/app/features'
import { rowTypes } from '../../../../server/rows/rowTypes.ts'

test.each(rowTypes)('rows of $name pages keep every field that the server has', async ({ name, fields }) => {
  const stored = Object.fromEntries(Object.entries(fields).map(([key, { absent }]) => [key, absent]))
  const request = vi.fn(() => Promise.resolve(Response.json({})))
  vi.stubGlobal('fetch', request)
  const records = await recordsOf(name)?.()
  await records?.provider.create('p', records.fromWire({ ...stored, id: 'x' }))
  const [, { body }] = request.mock.calls[0] as unknown as [string, { body: string }]
  expect(JSON.parse(body)).toEqual({ ...stored, is_sample: false, page: 'p' })
})
