import { Plus } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { Input } from '@/components/ui/fields/Input'
import { cx } from '@/lib/cx'
import { onEnter } from '@/lib/input/keys'
import { newId, type PackingItem } from '../model'
import { RemoveButton } from './RemoveButton'
import type { TripSectionProps } from './section'
import { SectionCard } from './SectionCard'

export function Packing({ trip: { packing }, onPatch }: TripSectionProps) {
  const [title, setTitle] = useState('')
  const packed = packing.filter(({ done }) => done).length
  const change = (edit: (items: PackingItem[]) => PackingItem[], label?: string) =>
    onPatch((trip) => ({ packing: edit(trip.packing) }), label)
  const add = () => {
    if (!title.trim()) return
    change((items) => [...items, { id: newId('p'), title: title.trim(), done: false }], 'add to packing')
    setTitle('')
  }
  return (
    <SectionCard>
      <div className="flex gap-2">
        <Input
          aria-label="Packing item"
          placeholder="Something to pack"
          value={title}
          onChange={({ target }) => setTitle(target.value)}
          onKeyDown={onEnter(add)}
          className="h-8 rounded-control text-small"
        />
        <Button variant="secondary" size="sm" disabled={!title.trim()} onClick={add}>
          <Plus />
          Add
        </Button>
      </div>
      {packing.length > 0 && (
        <div className="mt-3 flex min-h-7 items-center justify-between gap-4 text-small">
          <span className="text-soft-foreground tabular-nums">{`${packed} of ${packing.length} packed`}</span>
          {packed > 0 && (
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
        {packing.map(({ id, title: name, done }) => (
          <li
            key={id}
            className="group -mx-2 flex min-h-8 break-inside-avoid items-center gap-3 rounded-control px-2 transition-colors hover:bg-fill-2"
          >
            <Checkbox
              aria-label={`Packed ${name}`}
              checked={done}
              onCheckedChange={() =>
                change((items) => items.map((item) => (item.id === id ? { ...item, done: !done } : item)))
              }
            />
            <span
              className={cx(
                'min-w-0 flex-1 py-1.5 wrap-break-word',
                done && 'text-muted-foreground line-through decoration-faint',
              )}
            >
              {name}
            </span>
            <RemoveButton
              label="Remove"
              onClick={() => change((items) => items.filter((item) => item.id !== id), 'remove from packing')}
            />
          </li>
        ))}
      </ul>
    </SectionCard>
  )
}
