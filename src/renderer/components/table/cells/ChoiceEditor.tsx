/*
 * Shows a cell's options in a popover and reports the chosen ids without keeping any selection
 * itself. A click in single mode chooses and closes, while `multi` stays open for further clicks.
 * Tab goes through the popover instead, which first offers the option reached by arrow keys and
 * then moves on.
 */
import type { ReactNode } from 'react'
import { CHOICE_PANEL, ChoiceOptions } from '@/components/ui/fields/ChoiceField'
import type { VocabularyItem } from '@/components/ui/Pill'
import type { CellExit } from '@/components/table/types'
import { CellPopover } from './CellPopover'

interface ChoiceEditorProps {
  options: readonly VocabularyItem[]
  /** One id or, with `multi`, a list of ids. */
  selected: string | readonly string[] | null | undefined
  multi?: boolean | undefined
  emptyLabel?: string | undefined
  clearLabel?: string | undefined
  onChoose: (id: string) => void
  /**
   * Its button shows only with `multi` and at least one chosen id.
   */
  onClear?: (() => void) | undefined
  onClose: (exit: CellExit) => void
  /** Called with 1 on Tab and with -1 on Shift+Tab. */
  onMove?: ((delta: 1 | -1) => void) | undefined
  footer?: ReactNode
}

/**
 * Finds the first chosen option for the initial focus; without one, the first button gets it.
 */
const CHOSEN = '[aria-pressed="true"]'

/** Chooses one or several options in a popover over the cell. */
export function ChoiceEditor({
  options,
  selected,
  multi = false,
  emptyLabel,
  clearLabel = 'Clear',
  onChoose,
  onClear,
  onClose,
  onMove,
  footer,
}: ChoiceEditorProps) {
  // Brings all forms to a list: one id becomes a list of one, null or undefined an empty list.
  const chosen = typeof selected === 'string' ? [selected] : (selected ?? [])
  const choose = (id: string) => {
    onChoose(id)
    // Comes after `onChoose`, so the choice is reported before the editor closes.
    if (!multi) onClose('picked')
  }
  return (
    <CellPopover
      label="Choose"
      className={CHOICE_PANEL}
      focus={(panel) => panel.querySelector(CHOSEN) ?? panel.querySelector('button')}
      onClose={() => onClose('dismissed')}
      onMove={onMove}
      onAccept={({ dataset: { option } }) => !multi && option && onChoose(option)}
    >
      <ChoiceOptions
        options={options}
        isOn={(id) => chosen.includes(id)}
        onChoose={choose}
        empty={emptyLabel}
      />
      {onClear && multi && chosen.length > 0 && (
        <div className="-mx-1 mt-1 border-t border-border px-1 pt-1">
          <button
            type="button"
            onClick={onClear}
            className="flex h-menu-row w-full items-center rounded-menu px-2 text-label text-soft-foreground focus-ring -outline-offset-2 transition-colors hover:bg-fill-2 hover:text-foreground"
          >
            {clearLabel}
          </button>
        </div>
      )}
      {footer}
    </CellPopover>
  )
}
