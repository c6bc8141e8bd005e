/*
 * Edits a list of labelled, coloured values that the parent owns. Each edit, whether a drag, a
 * move by menu, a rename, a new colour, a deletion or an addition, builds a new array and hands it
 * to `onChange`; the rows change when the parent passes that array back as `items`. Only the text
 * of the entry being typed is kept here.
 */
import { Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { cx } from '@/lib/cx'
import { useReorderDrag } from '@/lib/drag'
import { Button } from './button'
import { Input } from './input'
import type { VocabularyItem } from './pill'
import { ColorPicker, Grip } from './settings-form'

/** `items` with the one at `index` moved by `delta`; unchanged past either end. */
export function moved<T>(items: readonly T[], index: number, delta: number): T[] {
  const next = [...items]
  const to = index + delta
  // Still a copy, so the caller may pass it on as a new list.
  if (to < 0 || to >= next.length) return next
  // The inner `splice` runs first and takes the item out, so `to` counts in the shortened list.
  // Moving index 0 of a, b, c by 1 leaves b, c and inserts a at 1, giving b, a, c.
  next.splice(to, 0, ...next.splice(index, 1))
  return next
}

interface VocabularyEditorProps<Item extends VocabularyItem> {
  items: readonly Item[]
  /** Given the whole new list after every change. */
  onChange: (items: Item[]) => void
  /** The pill colours that new values take in turn. */
  colors: readonly string[]
  /**
   * The id decides what counts as a duplicate: a label whose id is already in the list is not
   * added.
   */
  makeId: (label: string) => string
  /** The word for one value: "tag", "category", "genre", "calendar". */
  noun: string
  emptyHint: string
}

export function VocabularyEditor<Item extends VocabularyItem>({
  items,
  onChange,
  colors,
  makeId,
  noun,
  emptyHint,
}: VocabularyEditorProps<Item>) {
  const [draft, setDraft] = useState('')
  // The drag reports ids in their new order, which are mapped back to items here. An id that is no
  // longer in the list is dropped by the empty array.
  const { containerRef, draggingId, itemProps, handleProps } = useReorderDrag(items, (ids) =>
    onChange(ids.flatMap((id) => items.find((item) => item.id === id) ?? [])),
  )
  // Items are matched by id, so a rename changes the label and leaves the id as it was.
  const change = (id: string, patch: Partial<VocabularyItem>) =>
    onChange(items.map((item) => (item.id === id ? { ...item, ...patch } : item)))

  const add = () => {
    const label = draft.trim()
    if (!label) return
    const id = makeId(label)
    setDraft('')
    // The draft is already cleared at this point, so a duplicate empties the text box without
    // calling `onChange`.
    if (items.some((item) => item.id === id)) return
    // The colour follows the current number of items: with 6 colours, the ninth item gets index 8
    // % 6 = 2. The cast is needed because `Item` may have more fields than these three.
    onChange([...items, { id, label, color: colors[items.length % colors.length] } as Item])
  }

  return (
    <div className="flex flex-col gap-3">
      <div ref={containerRef}>
        {items.map((item, index) => (
          <div
            key={item.id}
            {...itemProps(item.id)}
            className={cx(
              'group flex items-center gap-2 rounded-control py-0.5',
              draggingId === item.id && 'lifted',
            )}
          >
            <Grip
              label={item.label}
              index={index}
              count={items.length}
              onMove={(delta) => onChange(moved(items, index, delta))}
              handleProps={handleProps(item.id)}
            />
            <div className="w-32 min-w-0 shrink-0">
              <ColorPicker
                color={item.color}
                label={item.label}
                colors={colors}
                onChange={(color) => change(item.id, { color })}
              />
            </div>
            <input
              value={item.label}
              onChange={(event) => change(item.id, { label: event.target.value })}
              aria-label={`Rename ${item.label}`}
              className="h-8 min-w-0 flex-1 rounded-control bg-transparent px-2 text-small focus-ring-field transition-colors hover:bg-fill-2"
            />
            <button
              type="button"
              aria-label={`Delete ${item.label}`}
              onClick={() => onChange(items.filter(({ id }) => id !== item.id))}
              className="grid size-7 shrink-0 place-items-center rounded-menu text-muted-foreground opacity-0 focus-ring transition group-hover:opacity-100 hover:bg-fill-2 hover:text-danger-text focus-visible:opacity-100 pointer-coarse:opacity-100"
            >
              <Trash2 className="size-4" />
            </button>
          </div>
        ))}
        {items.length === 0 && <p className="text-small text-muted-foreground">{emptyHint}</p>}
      </div>
      <form
        className="flex gap-2"
        onSubmit={(event) => {
          event.preventDefault()
          // React events bubble through the component tree, so without this a form further up
          // would also receive the submit.
          event.stopPropagation()
          add()
        }}
      >
        <Input
          value={draft}
          onChange={(event) => setDraft(event.target.value)}
          placeholder={`New ${noun}`}
          aria-label={`New ${noun} name`}
          className="h-8 flex-1 rounded-control text-small"
        />
        <Button type="submit" variant="secondary" size="sm" disabled={!draft.trim()}>
          <Plus />
          Add
        </Button>
      </form>
      <p className="text-label text-muted-foreground">
        Renaming a {noun} keeps it on every row that already has it. Deleting one leaves those rows showing
        the old name in grey, so nothing is silently lost.
      </p>
    </div>
  )
}
