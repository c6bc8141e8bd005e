import { queryClient } from '@/lib/queryClient'
import { onLeftBehind } from '@/workspace/records/sending/outbox'

async function readAgain(queryKey: string[]) {
  const query = queryClient.getQueryCache().find({ queryKey })
  // A read that has already begun may miss the changes.
  await query?.promise?.catch(() => undefined)
  await queryClient.invalidateQueries({ queryKey }, { cancelRefetch: false })
}

/**
 * Reads a list again when another window has sent changes to it late, or has closed before it could send them. In the
 * second case, the read sends them. Call this before the first list is read, so that no change is missed.
 */
export const watchOtherWindows = (): (() => void) => onLeftBehind((queryKey) => void readAgain(queryKey))
