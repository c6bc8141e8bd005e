import { onTestFinished, vi } from 'vitest'
import { allRecords } from '@/app/features'
import { queryClient } from '@/lib/queryClient'
import { API_BASE } from '@/lib/server/api'
import { signUp, testServer } from '../../src/server/testing.ts'

interface Sent {
  method: string
  path: string
  status: number
  /** The characters in the bodies of the request and of its response. */
  size: number
}

/**
 * Makes the interface forget that the server accepts changes to lists, which it remembers until it reads a list again.
 * The fake servers of other tests accept only whole lists.
 */
async function forgetServer() {
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('[]')))
  for (const records of await allRecords()) await queryClient.query(records.listQuery('none'))
  queryClient.clear()
}

/**
 * Connects the interface to the real server, with a new account, until the test ends. `headers` names the response
 * headers that the interface gets. Without "content-length", it treats every list as a long one.
 */
export async function realServer({ headers: shown = ['accepts-changes'] } = {}) {
  const app = await testServer()
  onTestFinished(async () => {
    await app.close()
    await forgetServer()
  })
  const { access, send } = await signUp(app)
  const requests: Sent[] = []
  vi.stubGlobal('fetch', async (url: string, { method = 'GET', body }: RequestInit) => {
    const path = url.slice(API_BASE.length)
    const payload = typeof body === 'string' ? body : ''
    const headers = { authorization: `Bearer ${access}`, 'content-type': 'application/json' }
    const response = await app.inject({ method: method as 'GET', url: path, headers, payload })
    requests.push({ method, path, status: response.statusCode, size: payload.length + response.body.length })
    return new Response(response.statusCode === 204 ? null : response.body, {
      status: response.statusCode,
      headers: shown.flatMap((name) =>
        response.headers[name] ? [[name, String(response.headers[name])]] : [],
      ),
    })
  })
  const { body: spaces } = await send<{ id: string }[]>('GET', '/api/spaces/')
  return {
    /** Sends a request as another window would. */
    send,
    /** Returns the requests of the interface since the last call. */
    requests: () => requests.splice(0),
    /** Creates a page and returns its id. */
    async addPage(typeId: string): Promise<string> {
      const page = { spaceId: spaces[0]?.id, typeId, name: 'Page' }
      return (await send<{ id: string }>('POST', '/api/pages/', page)).body.id
    },
  }
}
