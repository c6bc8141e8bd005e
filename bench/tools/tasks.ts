import type { Page } from 'playwright-core'
import { signUp } from '../../e2e/app.ts'

const day = (place: number) => new Date(Date.UTC(2026, 0, 1 + (place % 400))).toISOString().slice(0, 10)

const task = (place: number) => ({
  title: `Answer letter number ${place}`,
  notes: 'Someone wrote two pages by hand, so a line will not do.',
  status: ['todo', 'in_progress', 'done'][place % 3],
  priority: ['high', 'medium', 'low'][place % 3],
  tags: place % 2 ? ['work', 'errand'] : ['home'],
  due_date: day(place),
  effort_minutes: 20,
  subtasks: place % 4 ? [] : [{ id: 's-1', title: 'Find the envelope', done: true }],
  created_at: new Date(Date.UTC(2026, 0, 1) + place).toISOString(),
})

/** Makes an account whose tasks page has so many rows, and answers the page's id. */
export async function signUpWithTasks(page: Page, rows: number): Promise<string> {
  const [request] = await Promise.all([
    page.waitForRequest((sent) => sent.url().endsWith('/api/spaces/') && 'authorization' in sent.headers()),
    signUp(page),
  ])
  const headers = { ...request.headers(), 'content-type': 'application/json' }
  const spaces = (await (await fetch(request.url(), { headers })).json()) as {
    pages: { id: string; typeId: string }[]
  }[]
  const id = spaces.flatMap(({ pages }) => pages).find(({ typeId }) => typeId === 'tasks')?.id ?? ''
  const answer = await fetch(new URL(`/api/tasks/bulk/?page=${id}`, request.url()), {
    method: 'PUT',
    headers,
    body: JSON.stringify({ tasks: Array.from({ length: rows }, (_, place) => task(place)) }),
  })
  if (!answer.ok) throw new Error(`The rows were refused: ${answer.status}`)
  // The page may have read the example rows already.
  await page.reload()
  return id
}
