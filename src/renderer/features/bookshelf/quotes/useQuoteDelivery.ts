import { useEffect, useEffectEvent, useState } from 'react'
import { useLinkedRow } from '@/features/links/linkedRow'
import { notes } from '@/features/notes/data'
import type { Book } from '../model'
import { deliverQuotes, forgetNote, unsentQuotes } from './deliverQuotes'

/** Copies the quotes of a book into its note while the panel of the book is open. Returns whether that has failed. */
export function useQuoteDelivery(pageId: string, book: Book, locked: boolean): boolean {
  const { quoteTarget: target } = book
  const unsent = target && !locked ? unsentQuotes(book) : []
  const waiting = target && unsent.length > 0 ? JSON.stringify([target, unsent.map(({ id }) => id)]) : null
  // A failed attempt is not repeated until the quotes or their target have changed.
  const [failedKey, setFailedKey] = useState<string | null>(null)
  const deliver = useEffectEvent((key: string) => {
    if (key !== failedKey) deliverQuotes(pageId, book).catch(() => setFailedKey(key))
  })
  useEffect(() => {
    if (waiting !== null) deliver(waiting)
  }, [waiting])

  const isNoteDeleted = useLinkedRow(notes, target?.pageId, target?.noteId).state === 'deleted'
  const forget = useEffectEvent(() => forgetNote(pageId, book.id))
  useEffect(() => {
    if (isNoteDeleted && !locked && waiting === null) forget()
  }, [isNoteDeleted, locked, waiting])

  return waiting !== null && waiting === failedKey
}
