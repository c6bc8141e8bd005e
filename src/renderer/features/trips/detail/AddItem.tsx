import { Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { onEnter } from '@/lib/input/keys'
import { writeTyped } from '@/lib/input/writeTyped'
import { useCanEdit } from '@/workspace/focusMode'
import { useTripDraft } from './useTripDraft'

interface AddItemProps {
  /** Identifies the draft of this field among those of the trip. */
  part: string
  label: string
  placeholder: string
  /** The text is trimmed and never empty. */
  onAdd: (text: string) => void
  /** Other fields of the new entry, shown in front of the text. */
  children?: ReactNode
}

/** A text field with a button that adds an entry to a list. */
export function AddItem({ part, label, placeholder, onAdd, children }: AddItemProps) {
  const { typed } = useTripDraft(part, { typed: { stored: '' } })
  const text = typed.value.trim()
  const add = () => {
    if (!text) return
    writeTyped(() => onAdd(text))
    typed.onChange('')
  }
  return (
    <div inert={!useCanEdit()} className="flex flex-wrap gap-2">
      {children}
      <Input
        aria-label={label}
        placeholder={placeholder}
        value={typed.value}
        onChange={({ target }) => typed.onChange(target.value)}
        onKeyDown={onEnter(add)}
        className="h-8 w-auto flex-1 basis-48 rounded-control text-small"
      />
      <Button variant="secondary" size="sm" disabled={!text} onClick={add}>
        <Plus />
        Add
      </Button>
    </div>
  )
}
