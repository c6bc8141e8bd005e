import { createContext, useContext } from 'react'
import { useDraft, type DraftField, type DraftProps } from '@/components/page/panel/useDraft'
import { trips } from '../data'

/** The open trip, to which the drafts of its text fields belong. */
export const OpenTrip = createContext({ id: '', pageId: '', locked: false })

/** The drafts of one or more fields of the open trip. `part` distinguishes them from its other drafts. */
export function useTripDraft<Name extends string>(
  part: string,
  fields: Parameters<typeof useDraft<never, Name>>[3],
) {
  const { id, pageId } = useContext(OpenTrip)
  return useDraft(trips, pageId, id, fields, `:${part}`)
}

/**
 * The draft of a text of the open trip. It is also saved if its field unmounts without losing the focus, unless the
 * page is locked.
 */
export function useTripText(
  part: string,
  stored: string,
  write: (text: string) => void,
  /** Undefined stands for the limit of a line. */
  limit: DraftField['limit'],
): DraftProps {
  const { locked } = useContext(OpenTrip)
  return useTripDraft(part, { text: { stored, write, limit, saveOnUnmount: !locked } }).text
}
