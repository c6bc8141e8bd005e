import { ApiError } from '@/lib/server/api'
import { queryClient } from '@/lib/queryClient'
import type { Records } from '@/workspace/records/records'
import type { RecordRow } from '@/workspace/records/types'

/**
 * The rows of a page. One that was deleted elsewhere has none: nobody may have looked at this window for weeks, and the
 * reminders of all other pages must still come.
 */
export async function rowsOf<Row extends RecordRow>(
  list: ReturnType<Records<Row>['listQuery']>,
): Promise<readonly Row[]> {
  try {
    return await queryClient.query(list)
  } catch (error) {
    if (error instanceof ApiError && error.status === 404) return []
    throw error
  }
}
