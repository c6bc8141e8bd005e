import { act, renderHook } from '@testing-library/react'
import { expect } from 'vitest'
import type { Task } from '@/features/tasks/model'
import { tasks } from '@/features/tasks/data'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { useRowIds, useRows } from '@/workspace/records/hooks'
import { spacesKey } from '@/workspace/spaces/operations'
import { heldServer } from './heldServer'

/** A page of tasks and its fake server. Each test begins with `openPage`. */
export let server: ReturnType<typeof heldServer>
export let pageId: string
export let page: ReturnType<typeof tasks.page>

/** Starts another server. With `hasPages` it stores a list for each page. */
export const serve = (hasPages = false) => void (server = heldServer('/api/tasks/', 'tasks', hasPages))

export function openPage(): void {
  serve()
  pageId = randomId('page-')
  page = tasks.page(pageId)
  queryClient.setQueryData(spacesKey, [])
}

export const cached = () => queryClient.getQueryData<Task[]>(['tasks', pageId])
export const titles = () => cached()?.map(({ title }) => title)
/** The titles of the rows on the server. */
export const storedTitles = () => server.rows().map(({ title }) => title)
export const idOf = (title: string) => server.rows().find((row) => row.title === title)?.id ?? ''

/** Adds these rows to the server, and shows the page's list. */
export async function show(...rows: string[]) {
  server.add(...rows)
  const drawn = renderHook(() => ({ list: useRows(tasks, pageId), ids: useRowIds(tasks, pageId) }))
  await act(() => server.answerAll())
  expect(titles()).toEqual(rows)
  return drawn
}

/** Reads the page's rows again, and returns their titles. */
export async function read() {
  const rows = queryClient.query({ ...tasks.listQuery(pageId), staleTime: 0 })
  await server.answerAll()
  return (await rows).map(({ title }) => title)
}
