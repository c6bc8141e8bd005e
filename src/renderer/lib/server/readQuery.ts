import type { Query, QueryKey } from '@tanstack/react-query'
import { queryClient } from '../queryClient'
import { api, type RequestOptions } from './api'

/** The last response to each query. It is forgotten when the query is removed from the cache. */
const lastResponses = new WeakMap<Query, { response: unknown; result: unknown }>()

/**
 * Reads the data of a query from the server. If it has not changed since the last time, the server does not send it
 * again, and this resolves to the same result.
 */
export async function readQuery<Result>(
  queryKey: QueryKey,
  path: string,
  parse: (response: unknown) => Result,
  options?: Pick<RequestOptions, 'onHeaders' | 'applyChanges'>,
): Promise<Result> {
  const query = queryClient.getQueryCache().find({ queryKey, exact: true })
  const last = query && lastResponses.get(query)
  const response = await api.get(path, { ...options, known: last?.response })
  if (last && response === last.response) return last.result as Result
  const result = parse(response)
  if (query) lastResponses.set(query, { response, result })
  return result
}
