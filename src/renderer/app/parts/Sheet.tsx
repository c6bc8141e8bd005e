/*
 * Lays out samples of the basic controls, with their states forced by props, classes and data
 * attributes, so that rest, hover, focus and disabled can be compared without touching anything.
 * `Sheet` places nine groups in a grid, and each group wraps its samples in `Specimen`, which
 * gives them a title. Colours, accents and gradients come from the shared lists, so those samples
 * follow a change there. The groups share no state; the one value held here is the chosen view in
 * `Fields`.
 */
import { Check, CircleAlert, Copy, FolderInput, Pencil, Sparkles, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { Input } from '@/components/ui/fields/Input'
import {
  menuDangerStyles,
  menuSeparatorStyles,
  menuPanelStyles,
  menuRowStyles,
} from '@/components/ui/layers/MenuPanel'
import { iconColorStyle } from '@/components/ui/icons/PageIcon'
import { GripDots } from '@/components/ui/icons/dots'
import { Pill } from '@/components/ui/Pill'
import { Choice } from '@/components/ui/settings/settingsForm'
import { Switch } from '@/components/ui/fields/Switch'
import { ICON_COLORS, PILL_COLORS } from '@/lib/colors'
import { cx } from '@/lib/cx'
import { ACCENTS } from '@/lib/settings/theme'
import { BANNER_GRADIENTS } from '@/workspace/banners'
import { TasksIcon } from '@/workspace/pageGlyphs'
import { Specimen } from './Specimen'

/** Makes a control look as if it had the keyboard focus. */
const FOCUSED = 'outline-primary!'

/** The most important controls side by side, on one screen. */
export function Sheet() {
  // Nine children fill three rows of three, in the order in which they are written: the first row
  // is `Buttons`, `Colours` and `Accents`. Another group in between moves all that follow by one
  // cell.
  return (
    <div className="grid grid-cols-[1.1fr_1fr_1fr] gap-x-[34px] gap-y-6">
      <Buttons />
      <Colours />
      <Accents />
      <Fields />
      <Menu />
      <Empty />
      <Type />
      <Banners />
      <Messages />
    </div>
  )
}

/**
 * Real hover and focus belong to one element at a time, so the samples imitate them: hover by
 * setting the background class directly, focus by `FOCUSED`. If the hover style of `Button`
 * changes, these classes have to be changed with it. The first two rows go through the four states
 * in the order of the title; the third shows further variants, with an imitated hover for "Move
 * up".
 */
function Buttons() {
  return (
    <Specimen title="Buttons: rest, hover, keyboard focus, disabled">
      <div className="flex gap-[9px]">
        <Button size="sm">Save</Button>
        <Button size="sm" className="bg-primary-hover">
          Save
        </Button>
        <Button size="sm" className={FOCUSED}>
          Save
        </Button>
        <Button size="sm" disabled>
          Save
        </Button>
      </div>
      <div className="flex gap-[9px]">
        <Button size="sm" variant="secondary">
          Cancel
        </Button>
        <Button size="sm" variant="secondary" className="bg-fill-2">
          Cancel
        </Button>
        <Button size="sm" variant="secondary" className={FOCUSED}>
          Cancel
        </Button>
        <Button size="sm" variant="secondary" disabled>
          Cancel
        </Button>
      </div>
      <div className="flex gap-[9px]">
        <Button size="sm" variant="danger">
          Delete
        </Button>
        <Button size="sm" variant="soft">
          New task
        </Button>
        <Button size="sm" variant="ghost">
          Move up
        </Button>
        <Button size="sm" variant="ghost" className="bg-fill-2">
          Move up
        </Button>
        <Button size="sm" variant="link">
          Skip to the end
        </Button>
      </div>
    </Specimen>
  )
}

/** In the order of the rainbow. Pickers use the order of `PILL_COLORS`. */
const RAINBOW = [
  'red',
  'orange',
  'amber',
  'yellow',
  'green',
  'mint',
  'teal',
  'sky',
  'blue',
  'violet',
  'pink',
  'grey',
]

/**
 * The pills take their order from `RAINBOW` and their text from `PILL_COLORS`. A colour that is
 * added to `PILL_COLORS` appears here only after its id is in `RAINBOW` too, and an id without a
 * match gives a pill without text, because `find` returns undefined. The icons leave out the first
 * entry of `ICON_COLORS` and use the label as key, so those labels must differ.
 */
function Colours() {
  return (
    <div className="flex flex-col gap-[18px]">
      <Specimen title="Pills" className="flex-row flex-wrap gap-1.5">
        {RAINBOW.map((id) => (
          <Pill key={id} color={id}>
            {PILL_COLORS.find((color) => color.id === id)?.label}
          </Pill>
        ))}
      </Specimen>
      <Specimen title="Icon colours" className="flex-row gap-[13px]">
        {ICON_COLORS.slice(1).map(({ id, label }) => (
          <TasksIcon key={label} aria-hidden className="size-4.5" style={{ color: iconColorStyle(id) }} />
        ))}
      </Specimen>
    </div>
  )
}

/**
 * Every button carries its own `data-accent`, so that all accents can be seen at once, whichever
 * one the page uses. The heat squares build the name of their CSS variable from the number: level
 * 3 reads `--heat-3`. A search for the full name does not find this use, so keep it in mind when
 * renaming the variables.
 */
function Accents() {
  return (
    <div className="flex flex-col gap-[18px]">
      <Specimen title="Primary fill of each accent" className="grid grid-cols-4 gap-2">
        {ACCENTS.map(({ id, label }) => (
          <Button key={id} size="sm" data-accent={id} className="shadow-none inset-shadow-none">
            {label}
          </Button>
        ))}
      </Specimen>
      <Specimen title="Heat levels 0 to 4" className="flex-row gap-1">
        {[0, 1, 2, 3, 4].map((level) => (
          <span
            key={level}
            className="size-[22px] rounded-menu"
            style={{ background: `var(--heat-${level})` }}
          />
        ))}
      </Specimen>
    </div>
  )
}

function Fields() {
  // `Choice` gets its value from outside and needs this state to respond to a click. The inputs,
  // checkboxes and switches get at most a default value and need none here. The id `parts-error`
  // ties the message to the invalid input, so it must be unique on the page and the same in both
  // places.
  const [view, setView] = useState('day')
  return (
    <Specimen title="Fields" className="gap-2">
      <Input aria-label="At rest" placeholder="Placeholder" />
      <Input aria-label="Focused" defaultValue="Focused" className={FOCUSED} />
      <Input aria-label="Invalid" aria-invalid aria-describedby="parts-error" defaultValue="Not a time" />
      <p id="parts-error" className="flex items-center gap-1.5 text-[12.5px] text-danger-text">
        <CircleAlert className="size-3.5" />
        That file is not an image. Pick a JPG, PNG or WebP.
      </p>
      <div className="flex items-center gap-4 pt-[7px]">
        <Checkbox aria-label="Off" />
        <Checkbox aria-label="On" defaultChecked />
        <Checkbox aria-label="Invalid" aria-invalid />
        <Switch aria-label="Off" />
        <Switch aria-label="On" defaultChecked />
        <Switch aria-label="Small, off" size="sm" />
        <Switch aria-label="Small, on" size="sm" defaultChecked />
        <Choice
          aria-label="View"
          options={[
            { id: 'day', label: 'Day' },
            { id: 'week', label: 'Week' },
          ]}
          value={view}
          onChange={setView}
        />
      </div>
    </Specimen>
  )
}

/**
 * Two entries are highlighted at the same time, which a menu in use would not show, so that the
 * normal and the dangerous highlight can be compared. The labels are also the React keys and must
 * differ.
 */
const ENTRIES = [
  { label: 'Rename', icon: Pencil, highlighted: true },
  { label: 'Duplicate', icon: Copy, shortcut: 'Ctrl+D' },
  { label: 'Move to', icon: FolderInput, disabled: true },
  { label: 'Delete page', icon: Trash2, danger: true, highlighted: true },
]

/**
 * Builds the rows from plain elements with the shared menu styles, so no menu has to be open to
 * see them. The data attributes are either an empty string or undefined: React leaves out an
 * undefined attribute but writes `false` on a data attribute as the text "false", and a selector
 * that tests for its presence would still match. A dangerous entry brings its own separator above
 * it, which here sets "Delete page" apart from the rest.
 */
function Menu() {
  return (
    <Specimen title="Menu: highlighted, dangerous while highlighted, disabled">
      <div className={cx(menuPanelStyles, 'w-[210px]')}>
        {ENTRIES.map(({ label, icon: Glyph, shortcut, highlighted, disabled, danger }) => (
          <div key={label}>
            {danger && <div className={menuSeparatorStyles} />}
            <div
              aria-disabled={disabled}
              data-highlighted={highlighted ? '' : undefined}
              data-disabled={disabled ? '' : undefined}
              className={cx(menuRowStyles, danger && menuDangerStyles)}
            >
              <Glyph className={cx('size-4', !danger && 'text-muted-foreground')} />
              <span className="flex-1">{label}</span>
              <span className="text-tiny font-medium tracking-[0.06em] text-muted-foreground">
                {shortcut}
              </span>
            </div>
          </div>
        ))}
      </div>
    </Specimen>
  )
}

/**
 * A fixed picture of an empty page. The buttons have no handlers, so a click on them creates no
 * task and fills in no data.
 */
function Empty() {
  return (
    <Specimen title="Empty page">
      <div className="flex flex-col items-center rounded-card border border-dashed border-border-strong px-6 pt-5 pb-[19px] text-center">
        <span className="page-tile size-10">
          <TasksIcon aria-hidden className="size-5" />
        </span>
        <h3 className="pt-[11px] font-display text-card">No tasks yet</h3>
        <p className="max-w-64 pt-[3px] text-small/5 text-balance text-muted-foreground">
          A task is anything with an end. Give it a due date and add it to a calendar, or an estimate so Focus
          can time it.
        </p>
        <div className="flex gap-[9px] pt-2.5">
          <Button size="sm">New task</Button>
          <Button size="sm" variant="secondary">
            <Sparkles />
            Fill with example data
          </Button>
        </div>
      </div>
    </Specimen>
  )
}

/**
 * The sizes and weights in the text are typed by hand and not read from the styles. Whoever
 * changes `text-page`, for example, must also change "25 / 640". In the last row both numbers have
 * a line height of 34px in spite of their different font sizes, and they are aligned on their
 * baselines.
 */
function Type() {
  return (
    <Specimen title="Type" className="gap-[5px] pt-1">
      <p className="font-display text-page">Page title 25 / 640</p>
      <p className="font-display text-dialog">Dialog title 20 / 640</p>
      <p className="font-display text-card">Card title 15 / 640</p>
      <p>
        Text and cells 14 / 400, <span className="font-medium">names 500</span>
      </p>
      <p className="text-label text-muted-foreground">Labels and hints 12, muted</p>
      <p className="flex items-baseline gap-4 font-display">
        <span className="text-amount text-[26px]/[34px]">$7,842.10</span>
        <span className="text-[34px]/[34px] font-light tracking-[-0.04em]">18:07</span>
      </p>
    </Specimen>
  )
}

/**
 * The index counts from zero, so 3 marks the fourth gradient; with fewer than four, none would
 * have an outline. The dragged row is enlarged by a transform: its 45px are drawn as about 45.7px,
 * but the layout around it still reckons with 45px.
 */
function Banners() {
  return (
    <div className="flex flex-col gap-[18px]">
      <Specimen title="Banner gradients, the fourth chosen" className="grid grid-cols-5 gap-2">
        {BANNER_GRADIENTS.map(({ id, label, css }, index) => (
          <span
            key={id}
            className={cx(
              'h-11 rounded-control px-[9px] pt-[9px] text-tiny text-white',
              index === 3 && 'outline-2 outline-offset-2 outline-foreground',
            )}
            style={{ background: css }}
          >
            {label}
          </span>
        ))}
      </Specimen>
      <Specimen title="Row being dragged">
        <div className="lifted flex h-[45px] scale-[1.015] items-center gap-2.5 rounded-popover px-3.5 font-medium">
          <GripDots className="size-4 text-muted-foreground" />
          <Checkbox aria-label="Order glaze samples" />
          Order glaze samples
        </div>
      </Specimen>
    </div>
  )
}

/**
 * The toast and the tooltip are drawn as plain elements, so they stay visible without an event or
 * a pointer. In the loading rows each width is both the key and the length of the bar in pixels,
 * so the three numbers must differ.
 */
function Messages() {
  return (
    <Specimen title="Toast, tooltip, loading" className="gap-3.5">
      <div className="flex items-center gap-[9px]">
        <span className="flex h-10 items-center gap-2.5 rounded-pill bg-foreground pr-[18px] pl-3.5 text-small font-medium text-background shadow-menu">
          <Check className="size-4" />
          Imported 12 tasks.
        </span>
        <span className="rounded-control bg-foreground px-[9px] py-[5px] text-label text-background">
          Drag to reorder
        </span>
      </div>
      <div className="flex flex-col gap-6 rounded-card border border-border bg-card px-4 py-3.5 shadow-card">
        {[154, 208, 127].map((width) => (
          <div key={width} className="flex items-center gap-[9px]">
            <span className="size-4 skeleton rounded-check" />
            <span className="h-3 skeleton rounded-pill" style={{ width }} />
            <span className="ml-auto h-5 w-[58px] skeleton rounded-pill" />
          </div>
        ))}
      </div>
    </Specimen>
  )
}
