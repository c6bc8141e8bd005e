import { Checkbox } from '@/components/ui/fields/Checkbox'

interface CellCheckboxProps {
  label: string
  title?: string | undefined
  checked: boolean
  locked: boolean
  onToggle: () => void
}

/**
 * A checkbox in a table cell. Clicking it does not select the row. On a locked page it is `aria-disabled`, not
 * `disabled`, so that its tooltip can still say why.
 */
export function CellCheckbox({ label, title, checked, locked, onToggle }: CellCheckboxProps) {
  return (
    <Checkbox
      aria-label={label}
      title={locked ? 'This page is locked' : title}
      aria-disabled={locked || undefined}
      className="aria-disabled:cursor-not-allowed aria-disabled:opacity-50"
      checked={checked}
      onClick={(event) => {
        event.stopPropagation()
        if (locked) event.preventDefault()
      }}
      onCheckedChange={onToggle}
    />
  )
}
