/*
 * Edits a list of labelled, coloured values, such as tags. The list belongs to the caller: adding,
 * renaming, recolouring, moving and deleting each build a new array for `onChange`, and the rows
 * change when it comes back as `items`. The order of the array is the order on screen. Values are
 * found by id, which stays the same while label and colour change.
 */
import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'
import { useReorderDrag } from '@/lib/input/useReorderDrag'
import { sameLabel } from '@/lib/slug'
import { AddLine, DeleteButton, moved } from './listEditing'
import type { VocabularyItem } from '@/components/ui/Pill'
import { ColorPicker, Grip } from './settingsForm'

interface VocabularyEditorProps<Item extends VocabularyItem> {
  /**
   * The ids must be unique, since row keys, changes, deletion and dragging all rely on them.
   */
  items: readonly Item[]
  /** Called with the whole new list after every change. */
  onChange: (items: Item[]) => void
  /** The pill colours that new values take in turn. */
  colors: readonly string[]
  /**
   * Gets the list as it is before the new value joins it, so that it can avoid the ids in use.
   */
  makeId: (label: string, items: readonly Item[]) => string
  /** The word for one value: "tag", "category", "genre", "calendar". */
  noun: string
  /**
   * Takes the place of the rows while the list is empty.
   */
  emptyHint: string
  /** A further field of every value, such as a limit. */
  more?:
    { label: string; field: (item: Item, change: (patch: Partial<Item>) => void) => ReactNode } | undefined
  /** Says what renaming and deleting do to the rows. */
  hint?: ReactNode
}

/**
 * `Item` may have fields that this component does not know. A new value starts with id, label and
 * colour only, so `more.field` must cope with its own field being absent.
 */
export function VocabularyEditor<Item extends VocabularyItem>({
  items,
  onChange,
  colors,
  makeId,
  noun,
  emptyHint,
  more,
  hint,
}: VocabularyEditorProps<Item>) {
  // Dragging reports ids, which are turned back into items here. An id that is no longer in the
  // list is skipped.
  const { containerRef, draggingId, itemProps, handleProps } = useReorderDrag(items, (ids) =>
    onChange(ids.flatMap((id) => items.find((item) => item.id === id) ?? [])),
  )
  // Lays the patch over one item and passes the others on as the same objects. Fields that the
  // patch does not name survive.
  const change = (id: string, patch: Partial<Item>) =>
    onChange(items.map((item) => (item.id === id ? { ...item, ...patch } : item)))

  const add = (label: string) => {
    // A label that is already there ends the call without `onChange`. This holds for adding only;
    // renaming does not compare labels.
    if (items.some((item) => sameLabel(item.label, label))) return
    // The colour follows from the current length: with red and blue, the first value gets 0 % 2,
    // red, the second 1 % 2, blue, and the third red again. After a deletion a colour can
    // therefore come up twice in a row.
    onChange([
      ...items,
      { id: makeId(label, items), label, color: colors[items.length % colors.length] } as Item,
    ])
  }

  // The name field reports every keystroke, so `onChange` also sees half-typed and empty labels.
  // Because the row key is the id and not the label, the field keeps its focus meanwhile.
  return (
    <div className="flex flex-col gap-3">
      {more && items.length > 0 && (
        <p className="mt-2 -mb-2 flex justify-between pr-9 pl-8 text-label text-muted-foreground max-md:hidden">
          <span className="capitalize">{noun}</span>
          <span className="w-32">{more.label}</span>
        </p>
      )}
      <div ref={containerRef}>
        {items.map((item, index) => (
          <div
            key={item.id}
            {...itemProps(item.id)}
            className={cx(
              'group flex items-center gap-2 rounded-control py-0.5',
              more && 'max-md:flex-wrap max-md:gap-y-0.5 max-md:pb-3',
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
                onChange={(color) => change(item.id, { color } as Partial<Item>)}
              />
            </div>
            <input
              value={item.label}
              onChange={(event) => change(item.id, { label: event.target.value } as Partial<Item>)}
              aria-label={`Rename ${item.label}`}
              className="h-8 min-w-0 flex-1 rounded-control bg-transparent px-2 text-small focus-ring-field transition-colors hover:bg-fill-2"
            />
            {more && (
              <div className="w-32 max-md:order-last max-md:w-full max-md:pl-8">
                {more.field(item, (patch) => change(item.id, patch))}
              </div>
            )}
            <DeleteButton
              label={item.label}
              onDelete={() => onChange(items.filter(({ id }) => id !== item.id))}
              className="opacity-0 group-hover:opacity-100 focus-visible:opacity-100 pointer-coarse:opacity-100"
            />
          </div>
        ))}
        {items.length === 0 && <p className="text-small text-muted-foreground">{emptyHint}</p>}
      </div>
      <AddLine noun={noun} onAdd={add} />
      <div className="text-label text-muted-foreground">
        {hint ??
          `Renaming a ${noun} keeps it on every row that already has it. Deleting one leaves those rows showing the old name in grey, so nothing is silently lost.`}
      </div>
    </div>
  )
}
