import { createContext, useContext } from 'react'
import { useDraft, type DraftField, type DraftProps } from '@/components/page/panel/useDraft'
import { trips } from '../data'

/** The open trip, for the fields in which it is written. */
export const OpenTrip = createContext({ id: '', pageId: '', locked: false })

/** What is typed for one part of the open trip; `part` names it among the others. */
export function useTripDraft<Name extends string>(
  part: string,
  fields: Parameters<typeof useDraft<never, Name>>[3],
) {
  const { id, pageId } = useContext(OpenTrip)
  return useDraft(trips, pageId, id, fields, `:${part}`)
}

/** A text of the trip. On a page that is locked by now it waits. */
export function useTripText(
  part: string,
  stored: string,
  write: (text: string) => void,
  /** None for what stands in one of the trip's lists. */
  limit: DraftField['limit'],
): DraftProps {
  const { locked } = useContext(OpenTrip)
  return useTripDraft(part, { text: { stored, write, limit, hasty: !locked } }).text
}
