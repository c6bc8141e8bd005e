import { Plus, Trash2 } from 'lucide-react'
import { createContext, useContext, useRef, useState, type ReactNode } from 'react'
import { IconButton } from '@/components/ui/IconButton'
import { cx } from '@/lib/cx'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'

/** A copy of `items` in which the item at `index` is moved by `delta`, unless that is past either end. */
export function moved<T>(items: readonly T[], index: number, delta: number): T[] {
  const next = [...items]
  const to = index + delta
  if (to < 0 || to >= next.length) return next
  next.splice(to, 0, ...next.splice(index, 1))
  return next
}

/** The id of the page whose settings are shown. */
export const SettingsPageId = createContext('')

/** Texts that are typed but not added yet, by page and list. They stay when the user closes the settings. */
const drafts = new Map<string, string>()

interface AddLineProps {
  /** The word for one entry, such as "tag". */
  noun: string
  onAdd: (label: string) => void
  /** Rendered between the text box and the button. */
  children?: ReactNode
}

/** A form that adds entries to a list. The text box keeps the focus, for the next entry. */
export function AddLine({ noun, onAdd, children }: AddLineProps) {
  const key = `${useContext(SettingsPageId)} ${noun}`
  const [draft, setDraft] = useState(() => drafts.get(key) ?? '')
  const changeDraft = (text: string) => {
    drafts.set(key, text)
    setDraft(text)
  }
  const box = useRef<HTMLInputElement>(null)
  const label = draft.trim()
  return (
    <form
      className="flex gap-2"
      onSubmit={(event) => {
        event.preventDefault()
        event.stopPropagation()
        if (!label) return
        changeDraft('')
        box.current?.focus()
        onAdd(label)
      }}
    >
      <Input
        ref={box}
        value={draft}
        onChange={(event) => changeDraft(event.target.value)}
        placeholder={`New ${noun}`}
        aria-label={`New ${noun} name`}
        className="h-8 flex-1 rounded-control text-small"
      />
      {children}
      <Button type="submit" variant="secondary" size="sm" disabled={!label}>
        <Plus />
        Add
      </Button>
    </form>
  )
}

interface DeleteButtonProps {
  /** The name of the row to delete. */
  label: string
  /** The accessible name. By default it is "Delete" and the label. */
  name?: string | undefined
  onDelete: () => void
  className?: string | undefined
}

/** Deletes its row from a list that can be reordered, and focuses the grip of a neighbouring row. */
export function DeleteButton({ label, name, onDelete, className }: DeleteButtonProps) {
  return (
    <IconButton
      size="sm"
      label={name ?? `Delete ${label}`}
      title=""
      onClick={({ currentTarget }) => {
        const row = currentTarget.closest('[data-reorder-id]')
        const neighbour = row?.nextElementSibling ?? row?.previousElementSibling
        neighbour?.querySelector('button')?.focus()
        onDelete()
      }}
      className={cx('transition hover:text-danger-text', className)}
    >
      <Trash2 className="size-4" />
    </IconButton>
  )
}
