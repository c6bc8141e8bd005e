import { changeOf } from '@/lib/textChange'
import { carryText } from '@/workspace/records/merge/carryText'

/** A text that is typed and not yet written, with the stored one that it was typed over. */
export interface Draft {
  text: string
  over: string
}

/** What a draft has written once its field is left, though somebody else may have changed the stored text meanwhile. */
export function joinDraft(stored: string, { text, over }: Draft): string {
  if (stored === over) return text
  const [own, other] = [changeOf(over, text), changeOf(over, stored)]
  // Another window has gone on with the same words.
  if (own.start === other.start && other.text.startsWith(own.text)) return stored
  return carryText(stored, over, text) as string
}
