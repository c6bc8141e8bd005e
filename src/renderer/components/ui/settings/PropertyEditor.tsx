/*
 * Lists a page's columns so that the user can reorder, hide, retype, add and delete them. The
 * settings live with the caller: each control builds a patch, passes it to `update` and shows its
 * effect once new props come back. The only state held in the component itself is the type chosen
 * for the next property. A custom property goes by two ids, the bare one in `properties` and the
 * one with "prop:" in front in the order, label, width and visibility settings, so code that
 * touches both has to convert between them.
 */
import { useState } from 'react'
import { cx } from '@/lib/cx'
import { useReorderDrag } from '@/lib/input/useReorderDrag'
import { Button } from '@/components/ui/Button'
import { AddLine, DeleteButton, moved } from './listEditing'
import { Grip, TypeChoice } from './settingsForm'
import { Switch } from '@/components/ui/fields/Switch'

/** A column that the user has added. Its column id is "prop:<id>". */
export interface CustomProperty {
  /**
   * The bare id, without the "prop:" that the column id has.
   */
  id: string
  label: string
  type: string
}

/** The part of a page's settings that is about its columns. */
export interface ColumnSettings {
  properties: readonly CustomProperty[]
  /** False hides a column. */
  columns?: Readonly<Record<string, boolean>> | undefined
  /**
   * May name columns that no longer exist, and need not name every column; `inOrder` copes with
   * both.
   */
  columnOrder?: readonly string[] | undefined
  /**
   * An entry that is null or undefined counts as no width of the user's own.
   */
  columnWidths?: Readonly<Record<string, number | null | undefined>> | undefined
  /**
   * Keyed by column id. It can also hold the name of a deleted property, which `remove` leaves
   * here so that `makeId` can find the old id again.
   */
  columnLabels?: Readonly<Record<string, string | null | undefined>> | undefined
}

/**
 * A key that is absent leaves that setting alone. A key that is present replaces the whole old
 * value, so a change to one entry must carry the other entries along.
 */
export interface ColumnPatch {
  properties?: CustomProperty[]
  columns?: Record<string, boolean>
  columnOrder?: string[]
  columnWidths?: Record<string, number>
  columnLabels?: Record<string, string>
}

interface EditedColumn {
  id: string
  label: string
  /** The built-in label, if `label` is the user's own. */
  defaultLabel?: string | undefined
  /**
   * A fixed column gets no row in the editor and is written at the front of every saved order.
   */
  fixed?: boolean | undefined
  /**
   * The bare property id. If it is undefined the column is built in, so its row offers neither a
   * type nor a delete button.
   */
  propId?: string | undefined
  type?: string | undefined
}

/**
 * A key alone is not enough: `{ name: undefined }` and `{ name: null }` give false, `{ name: 200
 * }` gives true.
 */
const hasValues = (map: Readonly<Record<string, unknown>> | undefined) =>
  Object.values(map ?? {}).some((value) => value !== null && value !== undefined)

/** Whether the user has moved, resized or renamed a column. */
export function hasLayoutOverrides(settings: Partial<ColumnSettings>): boolean {
  // Hidden columns do not count. The reset button writes an empty list and two empty maps, which
  // makes all three tests false and so removes the button.
  return (
    Boolean(settings.columnOrder?.length) ||
    hasValues(settings.columnWidths) ||
    hasValues(settings.columnLabels)
  )
}

/** The columns in the user's order. Those that `order` does not name come last. */
function inOrder(columns: readonly EditedColumn[], order: readonly string[] = []) {
  // An id without a column adds nothing. With the order gone, status and the columns name, status,
  // this gives just status, and name follows in the next step.
  const named = order.flatMap((id) => columns.find((column) => column.id === id) ?? [])
  // `includes` compares objects by identity, which works because `named` holds the very objects
  // from `columns`.
  return [...named, ...columns.filter((column) => !named.includes(column))]
}

interface PropertyEditorProps {
  settings: ColumnSettings
  update: (patch: ColumnPatch) => void
  columns: readonly EditedColumn[]
  types: readonly { id: string; label: string }[]
  /**
   * Returns a bare id that `properties` does not use yet. `remove` also calls it just to see what
   * it would return, so it must have no side effects and give the same answer for the same input.
   */
  makeId: (
    label: string,
    properties: readonly CustomProperty[],
    columnLabels: ColumnSettings['columnLabels'],
  ) => string
  /** Columns that cannot be hidden. */
  required?: readonly string[] | undefined
}

export function PropertyEditor({
  settings,
  update,
  columns,
  types,
  makeId,
  required = ['name'],
}: PropertyEditorProps) {
  const { properties } = settings
  // Stays as chosen after a property is added, so the next one starts with the same type. It is
  // empty if there are no types.
  const [type, setType] = useState(types[0]?.id ?? '')
  // Fixed columns are taken out first, so their ids in the saved order match nothing and the row
  // indexes count only what can be moved.
  const listed = inOrder(
    columns.filter(({ fixed }) => !fixed),
    settings.columnOrder,
  )
  // `ids` covers the listed columns only, so the fixed ones are put back in front: with check
  // fixed, name and status are saved as check, name, status. Ids of vanished columns drop out
  // here.
  const reorder = (ids: string[]) =>
    update({ columnOrder: [...columns.filter(({ fixed }) => fixed).map(({ id }) => id), ...ids] })
  const { containerRef, draggingId, itemProps, handleProps } = useReorderDrag(listed, reorder)

  const add = (label: string) => {
    // The labels are passed along because one left by `remove` can lead back to the id of the
    // deleted property, and with it to the values in the rows.
    const id = makeId(label, properties, settings.columnLabels)
    // Takes out a label left under this id. If it stayed, the new property would show up at once
    // as renamed.
    const { [`prop:${id}`]: previousLabel, ...others } = settings.columnLabels ?? {}
    // The column is switched on explicitly because `remove` leaves its old entry in `columns`,
    // which may be false. Without a previous label the patch has no `columnLabels` at all.
    update({
      properties: [...properties, { id, label, type }],
      columns: { ...settings.columns, [`prop:${id}`]: true },
      ...(previousLabel && { columnLabels: others as Record<string, string> }),
    })
  }

  /** The rows keep their values, for when a property with the same name is added. */
  const remove = (id: string, name: string) => {
    const { columnOrder = [], columnLabels } = settings
    // Needed before the trial call of `makeId` below: with the property still in the list, its id
    // would count as taken.
    const left = properties.filter((property) => property.id !== id)
    // `name` is what the row showed, so a property Cost that was renamed to Price is remembered as
    // Price under `prop:cost`.
    const names = { ...columnLabels, [`prop:${id}`]: name } as Record<string, string>
    update({
      properties: left,
      columnOrder: columnOrder.filter((column) => column !== `prop:${id}`),
      // Only needed if a new property with this name would not get the same id anyway.
      ...(makeId(name, left, columnLabels) !== id && { columnLabels: names }),
    })
  }

  return (
    <div className="flex flex-col gap-3">
      <div ref={containerRef}>
        {listed.map((column, index) => {
          // `column.label` may already be the user's own name. The controls are labelled with the
          // built-in one, so their accessible names do not change with a rename.
          const builtIn = column.defaultLabel ?? column.label
          // An empty or null label counts as not renamed, and the row falls back to
          // `column.label`.
          const renamed = settings.columnLabels?.[column.id]
          // A constant of its own, so that the check for undefined still holds for the type
          // checker inside the callbacks below.
          const { propId } = column
          // Overrides a stored false, so a required column is shown as on and its switch is
          // locked. For other columns a missing entry means on.
          const fixedOn = required.includes(column.id)
          return (
            <div
              key={column.id}
              {...itemProps(column.id)}
              className={cx(
                'group flex min-h-10 items-center gap-2 rounded-control py-1',
                draggingId === column.id && 'lifted',
              )}
            >
              <Grip
                label={builtIn}
                index={index}
                count={listed.length}
                onMove={(delta) =>
                  reorder(
                    moved(
                      listed.map(({ id }) => id),
                      index,
                      delta,
                    ),
                  )
                }
                handleProps={handleProps(column.id)}
              />
              <div className="min-w-0 flex-1">
                <p className="truncate">{renamed || column.label}</p>
                {renamed && (
                  <p className="truncate text-label text-muted-foreground">Renamed from “{builtIn}”</p>
                )}
              </div>
              {propId === undefined ? (
                <span className="text-label text-muted-foreground">Built in</span>
              ) : (
                <TypeChoice
                  size="sm"
                  types={types}
                  value={column.type ?? ''}
                  onChange={(next) =>
                    update({
                      properties: properties.map((property) =>
                        property.id === propId ? { ...property, type: next } : property,
                      ),
                    })
                  }
                />
              )}
              <Switch
                aria-label={`Show ${builtIn}`}
                disabled={fixedOn}
                checked={fixedOn || settings.columns?.[column.id] !== false}
                onCheckedChange={(on) => update({ columns: { ...settings.columns, [column.id]: on } })}
              />
              <div className="size-7 shrink-0">
                {propId !== undefined && (
                  <DeleteButton label={builtIn} onDelete={() => remove(propId, renamed || builtIn)} />
                )}
              </div>
            </div>
          )
        })}
      </div>
      <AddLine noun="property" onAdd={add}>
        <TypeChoice types={types} value={type} onChange={setType} />
      </AddLine>
      {hasLayoutOverrides(settings) && (
        <Button
          variant="link"
          size="sm"
          className="h-auto self-start px-0 text-label"
          onClick={() => update({ columnOrder: [], columnWidths: {}, columnLabels: {} })}
        >
          Reset order, widths and names
        </Button>
      )}
      <p className="text-label text-muted-foreground">
        Deleting a property removes its column, not what you typed into it — add one back with the same name
        and the values are still there.
      </p>
    </div>
  )
}
