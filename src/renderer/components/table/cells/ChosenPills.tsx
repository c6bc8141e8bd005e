/*
 * Draws the chosen ids as pills in their given order, or the empty mark when there are none.
 */
import { OverflowPills, vocabularyItem, type VocabularyItem } from '@/components/ui/Pill'
import { Empty } from './cells'

export function ChosenPills({ ids, items }: { ids: readonly string[]; items: readonly VocabularyItem[] }) {
  if (ids.length === 0) return <Empty />
  return <OverflowPills items={ids.map((id) => vocabularyItem(items, id))} />
}
