import { Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { onEnter } from '@/lib/input/keys'
import { writeTyped } from '@/lib/input/writeTyped'
import { useCanEdit } from '@/workspace/focusMode'
import { useTripDraft } from './useTripDraft'

interface AddLineProps {
  /** Names the line among all fields of the trip. */
  part: string
  label: string
  placeholder: string
  /** Gets the text without the space around it, and never an empty one. */
  onAdd: (text: string) => void
  /** What else the new entry gets, before its text. */
  children?: ReactNode
}

/** Where the next entry of a list is typed. */
export function AddLine({ part, label, placeholder, onAdd, children }: AddLineProps) {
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
