import { FIRST_PAGES } from '@samples/pages'
import { vi } from 'vitest'
import { API_BASE } from '@/lib/server/api'
import type { Space } from '@/workspace/types'
import { aPage, aSpace } from './render'

type Body = Record<string, unknown>
type Row = Body & { id: string }

/** The data of an account. A new one has a space with examples. */
export interface Account {
  spaces: Space[]
  /** By the id of their page. */
  rows: Record<string, Row[]>
  captures: Row[]
}

export function newAccount(): Account {
  const pages = FIRST_PAGES.filter(({ typeId }) => ['tasks', 'dashboard', 'trips'].includes(typeId)).map(
    ({ typeId, name, color }) => aPage(`seed-${typeId}`, typeId, { name, icon: { color } }),
  )
  return {
    spaces: [aSpace('seed', 'Personal', pages, { isDefault: true })],
    rows: { 'seed-tasks': [{ id: 'r0', title: 'Example', is_sample: true }] },
    captures: [],
  }
}

/** What goes wrong with a request: the server refuses it, or handles it but the response is lost. */
export type Trouble = 'refused' | 'lost'

/** A fake server for one account, which records its requests and can let some of them fail. */
export function serve(account: Account) {
  let made = 0
  const id = () => `server-${++made}`
  const requests: string[] = []
  let trouble: (request: string, number: number) => Trouble | undefined = () => undefined

  const space = (spaceId: unknown) => account.spaces.find((each) => each.id === spaceId)
  const page = (pageId: unknown) =>
    account.spaces.flatMap((each) => each.pages).find((each) => each.id === pageId)

  function answer(method: string, { pathname, searchParams }: URL, body: Body): unknown {
    const [, resource, name, part] = pathname.split('/').filter(Boolean)
    const pageId = searchParams.get('page')
    if (resource === 'spaces') {
      if (method === 'GET') return account.spaces
      if (method === 'POST') return add(account.spaces, aSpace(id(), body.name as string))
      if (method === 'PATCH') return change(space(name), body)
      return (account.spaces = account.spaces.filter((each) => each.id !== name))
    }
    if (resource === 'pages') {
      if (method === 'PATCH' && part === 'settings') return change(page(name)?.settings, body)
      if (method === 'PATCH') return change(page(name), body)
      const made = aPage(id(), body.typeId as string, { name: body.name as string })
      return space(body.spaceId) && add(space(body.spaceId)?.pages, made)
    }
    if (resource === 'captures') {
      return method === 'GET' ? account.captures : add(account.captures, { ...body, id: id() })
    }
    if (!page(pageId)) return undefined
    if (method === 'GET') return account.rows[pageId ?? ''] ?? []
    const rows = Object.values(body)[0] as Body[]
    return (account.rows[pageId ?? ''] = rows.map((row) => ({ ...row, id: id() })))
  }

  vi.stubGlobal('fetch', (address: string, { method = 'GET', body }: RequestInit) => {
    const request = `${method} ${address.slice(API_BASE.length)}`
    requests.push(request)
    const wrong = trouble(request, requests.length)
    if (wrong === 'refused') return Promise.resolve(new Response('{}', { status: 500 }))
    const sent = typeof body === 'string' ? (JSON.parse(body) as Body) : {}
    const reply = answer(method, new URL(address), sent)
    if (wrong === 'lost') return Promise.reject(new TypeError('Failed to fetch'))
    return Promise.resolve(
      reply === undefined ? new Response('{}', { status: 404 }) : new Response(JSON.stringify(reply)),
    )
  })

  return {
    requests,
    disturb: (next: typeof trouble) => {
      requests.length = 0
      trouble = next
    },
  }
}

function add<Item>(list: Item[] | undefined, item: Item): Item {
  list?.push(item)
  return item
}

function change(record: object | undefined, fields: Body) {
  return record && Object.assign(record, fields)
}

/**
 * Returns the data of an account in a form that can be compared with another one: without ids, with the names of pages
 * instead.
 */
export function contents({ spaces, rows, captures }: Account) {
  const nameOf = (pageId: unknown) =>
    spaces.flatMap(({ pages }) => pages).find((page) => page.id === pageId)?.name ?? pageId
  return {
    spaces: spaces.map(({ name, favorite, pages }) => ({
      name,
      favorite,
      pages: pages.map(({ id, settings, ...page }) => ({
        ...page,
        id: undefined,
        settings: JSON.parse(JSON.stringify(settings), (key, value: unknown) =>
          key === 'pageId' ? nameOf(value) : value,
        ) as unknown,
        rows: (rows[id] ?? []).map(({ title, is_sample }) => [title, is_sample]),
      })),
    })),
    captures: captures.map(({ id, ...capture }) => ({ ...capture, id: Boolean(id) })),
  }
}
