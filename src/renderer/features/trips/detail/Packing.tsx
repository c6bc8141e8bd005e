/*
 * Lists what to pack, with a field for new items above and a count of the packed ones. The
 * component holds no list of its own: adding, ticking, unticking all and removing go through
 * `onPatch`, and the result comes back in `trip`. New items are appended unticked, and rows are
 * found by id.
 */
import { Button } from '@/components/ui/Button'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { cx } from '@/lib/cx'
import { useCanEdit } from '@/workspace/focusMode'
import { newId, withChanged, without, type PackingItem } from '../model'
import { AddItem } from './AddItem'
import { RemoveButton } from './RemoveButton'
import type { TripSectionProps } from './section'
import { SectionCard } from './SectionCard'

export function Packing({ trip: { packing }, onPatch }: TripSectionProps) {
  // Needed here just for the button that unticks all. `AddItem` and `RemoveButton` check it
  // themselves, and the checkboxes do not depend on it, as items can be ticked in focus mode too.
  const canEdit = useCanEdit()
  // Counted from the items at each render, so it cannot drift from them. At 0 there is nothing to
  // untick and the button goes.
  const packed = packing.filter(({ done }) => done).length
  // Runs the edit on the list that `onPatch` hands in, not on the rendered `packing`. Two items
  // ticked in quick succession thus both stay ticked, where a list built from the last render
  // could undo the first.
  const change = (edit: (items: PackingItem[]) => PackingItem[], label?: string) =>
    onPatch((trip) => ({ packing: edit(trip.packing) }), label)
  return (
    <SectionCard>
      <AddItem
        part="packing"
        label="Packing item"
        placeholder="Something to pack"
        onAdd={(title) =>
          onPatch(
            (now) => ({ packing: [...now.packing, { id: newId('p'), title, done: false }] }),
            'add to packing',
          )
        }
      />
      {packing.length > 0 && (
        <div className="mt-3 flex min-h-7 items-center justify-between gap-4 text-small">
          <span className="text-soft-foreground tabular-nums">{`${packed} of ${packing.length} packed`}</span>
          {packed > 0 && canEdit && (
            <Button
              variant="link"
              className="h-auto px-0 text-small"
              onClick={() => change((items) => items.map((item) => ({ ...item, done: false })), 'unpack')}
            >
              Untick all for the way home
            </Button>
          )}
        </div>
      )}
      <ul className="mt-1 md:columns-2 md:gap-8">
        {packing.map(({ id, title, done }) => (
          <li
            key={id}
            className="group -mx-2 flex min-h-8 break-inside-avoid items-center gap-3 rounded-control px-2 transition-colors hover:bg-fill-2"
          >
            <Checkbox
              aria-label={`Packed ${title}`}
              checked={done}
              onCheckedChange={() => change((items) => withChanged(items, id, { done: !done }))}
            />
            <span
              className={cx(
                'min-w-0 flex-1 py-1.5 wrap-break-word',
                done && 'text-muted-foreground line-through decoration-faint',
              )}
            >
              {title}
            </span>
            <RemoveButton
              label="Remove"
              onClick={() => change((items) => without(items, id), 'remove from packing')}
            />
          </li>
        ))}
      </ul>
    </SectionCard>
  )
}
