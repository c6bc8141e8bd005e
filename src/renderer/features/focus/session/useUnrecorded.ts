import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useFocusSession } from '../runningSession'

const UNRECORDED = 'Its Focus page was deleted, so this session will not be recorded.'

/** Why the running session leaves no record, if that is so. A linked task gets its time all the same. */
export function useUnrecorded(): string | null {
  const { pageId } = useFocusSession()
  const { resolvePage, loading, failed, gated } = useSpaces()
  const isKnown = pageId !== null && !loading && !failed && !gated
  return isKnown && !resolvePage(pageId) ? UNRECORDED : null
}
