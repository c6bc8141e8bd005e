import { Checkbox } from '@/components/ui/fields/Checkbox'

interface CellCheckboxProps {
  label: string
  title?: string | undefined
  checked: boolean
  locked: boolean
  onToggle: () => void
}

/** A box that is ticked right in the table, without selecting its row. On a locked page it still says why it rests. */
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
