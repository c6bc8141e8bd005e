import type { ReactNode } from 'react'
import type { FieldSpec } from './types'

export type { FieldSpec } from './types'

export interface ChoiceOption {
  id: string
  label: string
  color?: string | undefined
}

/** Typed text. One edit commits once: by Enter, Tab, or leaving the field; Escape takes it back. */
export function FieldEditor<Row extends object, Patch extends object>(_props: {
  field: FieldSpec<Row, Patch>
  row: Row
  /** Names the input for assistive technology. */
  label: string
  onCommit: (patch: Patch) => void
  onClose: () => void
  /** Tab and Shift+Tab: 1 and -1. */
  onMove: (delta: 1 | -1) => void
  /** Without the editing fill, for a cell that stays in view while others scroll under it. */
  plain?: boolean | undefined
}): ReactNode {
  return null
}

/** A day, picked in a popover over the cell. */
export function DateEditor<Row extends object, Patch extends object>(_props: {
  field: FieldSpec<Row, Patch>
  row: Row
  onCommit: (patch: Patch) => void
  onClose: () => void
}): ReactNode {
  return null
}

/** One or several values of a list, in a popover over the cell. */
export function ChoiceEditor(_props: {
  options: readonly ChoiceOption[]
  /** One id, or a list of them with `multi`. */
  selected: string | null | undefined | readonly string[]
  multi?: boolean | undefined
  /** The colour of an option that has none of its own. */
  resolve?: ((id: string) => ChoiceOption) | undefined
  emptyLabel?: string | undefined
  clearLabel?: string | undefined
  onChoose: (id: string) => void
  onClear?: (() => void) | undefined
  onClose: () => void
  footer?: ReactNode
}): ReactNode {
  return null
}
