/*
 * Lists the calendars of a page in a section that folds, and lets the user change them in place.
 * The settings belong to the parent: each change made here goes to `onSettings` as a function of
 * the present settings, so quick changes in a row build on each other. Only passing state is kept
 * here, namely whether the section is open, which calendar is being renamed and whether one is
 * being added. Deleting is handed to the parent instead.
 */
import { ChevronDown, Eye, Pencil, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { RenameInput } from '@/components/table/cells/RenameInput'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { ActionsButton } from '@/components/ui/layers/menu'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { pillFill, PillSwatch } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { useCanCustomise } from '@/workspace/focusMode'
import {
  CALENDAR_COLORS,
  addCalendar,
  type CalendarEntry,
  type CalendarSettings,
  type UpdateSettings,
} from '../settings'

interface CalendarListProps {
  settings: CalendarSettings
  /**
   * Takes a function here, which gets the present settings and returns the new ones.
   */
  onSettings: UpdateSettings
  /**
   * Gets the whole entry, so the parent has the name as well as the id.
   */
  onDelete: (calendar: CalendarEntry) => void
  /**
   * Asked once, when the user starts to add a calendar. The answer is then kept in `added`, so the
   * suggestion can't change while the field is open.
   */
  newLabel: () => string
  /** Whether the page is locked. Calendars can still be shown and hidden. */
  locked: boolean
}

/** The calendars of the page, which can be shown, hidden, renamed, coloured and added here. */
export function CalendarList({ settings, onSettings, onDelete, newLabel, locked }: CalendarListProps) {
  const { calendars, hidden } = settings
  // Without this, the colour buttons, the action menus, the row for adding and renaming by double
  // click are gone. The checkboxes stay. `locked` is a separate matter and takes only the delete
  // item out of the menu.
  const canCustomise = useCanCustomise()
  // A folded section keeps its rows mounted and shrinks them to no height. `inert` then keeps them
  // from being reached with the Tab key.
  const [open, setOpen] = useState(true)
  // The id of the calendar whose name is a text field now, or null. As there is one id, no two
  // rows can be renamed at once.
  const [renaming, setRenaming] = useState<string | null>(null)
  /** The suggested name of a calendar that is being added. The calendar is created when its name field closes. */
  const [added, setAdded] = useState<string | null>(null)
  // Changes the given fields of one calendar and keeps its place in the list. The id stays the
  // same, so events still find their calendar after a new name or colour. An id that isn't in the
  // list changes nothing.
  const change = (id: string, fields: Partial<CalendarEntry>) =>
    onSettings((now) => ({
      ...now,
      calendars: now.calendars.map((each) => (each.id === id ? { ...each, ...fields } : each)),
    }))
  // Builds the map anew with an entry for each calendar. With personal, work and health, choosing
  // work gives true for personal and health and false for work. Older entries are dropped.
  const showOnly = (id: string) =>
    onSettings((now) => ({
      ...now,
      hidden: Object.fromEntries(now.calendars.map((each) => [each.id, each.id !== id])),
    }))

  return (
    <section aria-label="My calendars">
      <button
        type="button"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        className="flex h-9 w-full items-center justify-between rounded-control px-2 text-small font-semibold focus-ring transition-colors hover:bg-fill-2"
      >
        My calendars
        <ChevronDown
          className={cx('size-4 text-muted-foreground transition-transform', !open && '-rotate-90')}
        />
      </button>
      <div
        inert={!open}
        className={cx(
          'grid transition-[grid-template-rows] duration-200',
          open ? 'grid-rows-[1fr]' : 'grid-rows-[0fr]',
        )}
      >
        <div className="-mx-1 min-h-0 overflow-hidden px-1 pb-1">
          {calendars.map((calendar) => {
            // A calendar counts as shown unless its entry in `hidden` is exactly true, so a new
            // one needs no entry. The checkbox flips the stored value and ignores the one it is
            // given: from no entry, the first click stores true and the second false.
            const { id, label, color } = calendar
            return (
              <div
                key={id}
                className="group flex h-[34px] items-center gap-2.5 rounded-control pr-1 pl-2 transition-colors hover:bg-fill-2"
              >
                <Checkbox
                  aria-label={`Show ${label}`}
                  checked={hidden[id] !== true}
                  onCheckedChange={() =>
                    onSettings((now) => ({
                      ...now,
                      hidden: { ...now.hidden, [id]: now.hidden[id] !== true },
                    }))
                  }
                  className="text-(--pill-foreground) data-[state=checked]:inset-ring-(--pill-edge)"
                  style={hidden[id] === true ? undefined : { background: pillFill(color) }}
                />
                {renaming === id ? (
                  <RenameInput
                    label={label}
                    onClose={(typed) => {
                      // An empty or blank text, or none at all, keeps the old name. Otherwise the
                      // spaces around it are cut off, so " Studio " becomes "Studio".
                      if (typed?.trim()) change(id, { label: typed.trim() })
                      // Runs whether or not the name changed, as the text field would otherwise
                      // stay in the row.
                      setRenaming(null)
                    }}
                  />
                ) : (
                  <span
                    title={label}
                    onDoubleClick={() => canCustomise && setRenaming(id)}
                    className="min-w-0 flex-1 truncate"
                  >
                    {label}
                  </span>
                )}
                {canCustomise && (
                  <div className="flex items-center gap-1 opacity-0 transition-opacity group-focus-within:opacity-100 group-hover:opacity-100 has-data-[state=open]:opacity-100 pointer-coarse:opacity-100">
                    <ColorButton
                      label={label}
                      color={color}
                      onChange={(next) => change(id, { color: next })}
                    />
                    <ActionsButton
                      align="end"
                      label={`Actions for ${label}`}
                      items={[
                        { id: 'rename', label: 'Rename', icon: Pencil, onSelect: () => setRenaming(id) },
                        { id: 'only', label: 'Show only this one', icon: Eye, onSelect: () => showOnly(id) },
                        !locked && {
                          id: 'delete',
                          label: 'Delete calendar',
                          icon: Trash2,
                          danger: true,
                          separatorBefore: true,
                          // Nothing is removed here. The parent decides what happens, while
                          // renaming and colouring are written directly.
                          onSelect: () => onDelete(calendar),
                        },
                      ]}
                    />
                  </div>
                )}
              </div>
            )
          })}
          {canCustomise && (
            <div className={cx('flex h-[34px] items-center text-muted-foreground', added !== null && 'px-2')}>
              {added === null ? (
                <button
                  type="button"
                  onClick={() => setAdded(newLabel())}
                  className="flex h-full w-full items-center gap-2.5 rounded-control px-2 focus-ring -outline-offset-2 transition-colors hover:bg-fill-2 hover:text-foreground"
                >
                  <Plus className="size-4" />
                  Add a new calendar
                </button>
              ) : (
                <>
                  <Plus className="mr-2.5 size-4 shrink-0" />
                  <RenameInput
                    label={added}
                    onClose={(typed) => {
                      // A blank text falls back to the suggested name. This needs `||`, since a
                      // trimmed blank is an empty string, which `??` would keep. If a calendar
                      // already has the name, `addCalendar` returns the settings unchanged and no
                      // second one appears.
                      onSettings((now) => addCalendar(now, typed?.trim() || added))
                      // Null brings back the button in place of the text field.
                      setAdded(null)
                    }}
                  />
                </>
              )}
            </div>
          )}
        </div>
      </div>
    </section>
  )
}

/**
 * `label` is the calendar's name and is used only in the accessible name of the button. `color` is
 * one of the names in `CALENDAR_COLORS`, or grey, and not a CSS value: `pillFill` turns it into a
 * background.
 */
interface ColorButtonProps {
  label: string
  color: string
  onChange: (color: string) => void
}

/**
 * The small round button in a calendar's row, with a popover of swatches in rows of six. A click
 * on a swatch reports its colour at once, without a step to confirm it. If the present colour
 * isn't among the swatches, none is marked.
 */
function ColorButton({ label, color, onChange }: ColorButtonProps) {
  return (
    <Popover>
      <PopoverTrigger
        aria-label={`Change colour of ${label}`}
        title="Change colour"
        className="fingertip grid size-6 place-items-center rounded-menu focus-ring transition-colors hover:bg-fill-2"
      >
        <span
          className="size-3.5 rounded-pill inset-ring inset-ring-(--pill-edge)"
          style={{ background: pillFill(color) }}
        />
      </PopoverTrigger>
      <PopoverContent align="end" className="grid w-auto grid-cols-6 gap-2.5 p-3">
        {CALENDAR_COLORS.map((name) => (
          <PillSwatch key={name} color={name} selected={name === color} onClick={() => onChange(name)} />
        ))}
      </PopoverContent>
    </Popover>
  )
}
