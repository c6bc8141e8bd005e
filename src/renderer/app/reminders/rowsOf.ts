import { ApiError } from '@/lib/server/api'
import { queryClient } from '@/lib/queryClient'
import type { Records } from '@/workspace/records/records'
import type { RecordRow } from '@/workspace/records/types'

/**
 * Reads the rows of a page. If the page was deleted elsewhere, there are none: this window may not have been used for
 * weeks, and the reminders of all other pages must still be shown.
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
