import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useFocusSession } from '../runningSession'

const UNRECORDED = 'Its Focus page was deleted, so this session will not be recorded.'

/**
 * Returns why the running session will not be recorded, or null if it will. A linked task gets its time in any case.
 */
export function useUnrecordedReason(): string | null {
  const { pageId } = useFocusSession()
  const { resolvePage, loading, failed, gated } = useSpaces()
  const isKnown = pageId !== null && !loading && !failed && !gated
  return isKnown && !resolvePage(pageId) ? UNRECORDED : null
}
