import type { ReactNode } from 'react'
import { vocabularyItem, type VocabularyItem } from '@/components/ui/Pill'

/** A field to filter by. Its value is a list of option ids or, with `single`, one id or null. */
export interface FilterGroup {
  /** The key of the value among all filters. */
  key: string
  label: string
  options: readonly VocabularyItem[]
  single?: boolean | undefined
  /** This and the following members are for values that are not option ids, such as ranges. */
  isSet?(value: unknown): boolean
  summarise?(value: unknown): string | null | undefined
  clear?: unknown
  render?(editor: { value: unknown; onChange: (value: unknown) => void }): ReactNode
}

const list = (value: unknown): readonly string[] => (Array.isArray(value) ? (value as string[]) : [])

export function isSet(group: FilterGroup, value: unknown): boolean {
  if (group.isSet) return group.isSet(value)
  return group.single ? Boolean(value) : list(value).length > 0
}

export function summaryOf(group: FilterGroup, value: unknown): string {
  if (group.summarise) return group.summarise(value) || 'Any'
  const [first, ...others] = group.single ? (typeof value === 'string' && value ? [value] : []) : list(value)
  if (first === undefined) return 'Any'
  if (others.length > 0) return `${others.length + 1} selected`
  return vocabularyItem(group.options, first).label
}

export function clearedValue(group: FilterGroup): unknown {
  if (group.clear !== undefined) return group.clear
  return group.single ? null : []
}

/** Returns the value after a click on an option. A second click deselects the option. */
export function afterChoice(group: FilterGroup, value: unknown, id: string): unknown {
  if (group.single) return value === id ? null : id
  const now = list(value)
  return now.includes(id) ? now.filter((other) => other !== id) : [...now, id]
}

export const isChosen = (group: FilterGroup, value: unknown, id: string) =>
  group.single ? value === id : list(value).includes(id)
