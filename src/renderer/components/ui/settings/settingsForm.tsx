/*
 * Supplies the parts that settings pages are built from: cards and rows for layout, and controls
 * that sit inside the rows. The controls are driven from outside: a value comes in as a prop, a
 * click goes out through a callback, and the new value shows once the parent renders again. Two
 * parts use more than their props: the hour list follows the app's clock setting, and the reset
 * button remembers whether its question is open. The grip, the colour picker and the type choice
 * keep their options in a popover behind a small trigger.
 */
import { ChevronDown, RotateCcw } from 'lucide-react'
import { useId, useState, useSyncExternalStore, type ReactNode } from 'react'
import { getSettings, subscribeSettings } from '@/lib/settings/appSettings'
import { cx } from '@/lib/cx'
import type { HandleProps } from '@/lib/input/useReorderDrag'
import { formatTime } from '@/lib/time'
import { Button } from '@/components/ui/Button'
import { SelectField } from '@/components/ui/fields/SelectField'
import { Switch } from '@/components/ui/fields/Switch'
import { GripDots } from '@/components/ui/icons/dots'
import { moveInList } from '@/components/ui/layers/listKeys'
import { Pill, PillSwatch } from '@/components/ui/Pill'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'

interface SectionProps {
  title?: ReactNode
  description?: ReactNode
  children?: ReactNode
}

/** A card of settings. There are lines between its rows. */
export function Section({ title, description, children }: SectionProps) {
  // The header is left out when there is neither a title nor a description, so a bare card starts
  // with its rows. The body takes the remaining height when the card is stretched.
  return (
    <section className="flex h-full flex-col rounded-card border border-border bg-card px-[18px] py-4 in-[[role=dialog]]:dark:bg-popover">
      {(title || description) && (
        <header className="pb-1">
          {title && <h3 className="font-semibold">{title}</h3>}
          {description && (
            <p className={cx('text-small text-muted-foreground', title && 'mt-0.5')}>{description}</p>
          )}
        </header>
      )}
      <div className="flex flex-1 flex-col">{children}</div>
    </section>
  )
}

interface RowProps {
  label: ReactNode
  hint?: ReactNode
  children?: ReactNode
}

export function Row({ label, hint, children }: RowProps) {
  return (
    <div className="group/row @container py-2 not-first:border-t not-first:border-border last:-mb-1.5 last:pb-0">
      <div className="flex min-h-8 flex-wrap items-center gap-x-4 gap-y-2">
        <div className="min-w-36 flex-1">{label}</div>
        <div className="flex max-w-full shrink-0 items-center justify-end">{children}</div>
      </div>
      {hint && (
        // A switch is lower than its row, so the hint can be closer to it.
        <p className="mt-0.5 max-w-prose pb-1.5 text-[12.5px]/[18px] text-muted-foreground @md:mt-1 @md:group-has-[[role=switch]]/row:-mt-1">
          {hint}
        </p>
      )}
    </div>
  )
}

interface SwitchRowProps {
  /**
   * A plain string, unlike the label of `Row`, because it also becomes the `aria-label` of the
   * switch.
   */
  label: string
  hint?: string | undefined
  checked: boolean
  disabled?: boolean | undefined
  onChange: (on: boolean) => void
}

/** A row with a switch. The label also names the switch. */
export const SwitchRow = ({ label, hint, onChange, ...props }: SwitchRowProps) => (
  <Row label={label} hint={hint}>
    <Switch aria-label={label} {...props} onCheckedChange={onChange} />
  </Row>
)

/**
 * React keys are made with `String(id)`, while the selection is compared with `===`. Ids in one
 * control must therefore differ as text too: 1 and '1' would share a key.
 */
type ChoiceId = string | number | boolean

interface ChoiceProps<Id extends ChoiceId> {
  /**
   * The hint of an option is its native tooltip, not visible text.
   */
  options: readonly { id: Id; label: string; hint?: string }[]
  /**
   * If no option has this id, no button is shown as pressed.
   */
  value: Id
  /**
   * Also called when the option that is already selected is clicked.
   */
  onChange: (id: Id) => void
  disabled?: boolean | undefined
  className?: string | undefined
  'aria-label'?: string | undefined
}

/** A segmented control. */
export function Choice<Id extends ChoiceId>({
  options,
  value,
  onChange,
  disabled,
  className,
  ...props
}: ChoiceProps<Id>) {
  return (
    <div
      role="group"
      {...props}
      className={cx('flex flex-wrap gap-0.5 rounded-field bg-fill-2 p-0.5', className)}
    >
      {options.map((option) => (
        <button
          key={String(option.id)}
          type="button"
          title={option.hint}
          disabled={disabled}
          aria-pressed={option.id === value}
          onClick={() => onChange(option.id)}
          className={cx(
            'h-7 rounded-menu px-[11px] text-small focus-ring transition-colors disabled:opacity-50',
            option.id === value
              ? 'font-medium raised text-foreground'
              : 'text-soft-foreground hover:text-foreground',
          )}
        >
          {option.label}
        </button>
      ))}
    </div>
  )
}

/**
 * `className` is not among the picked props. The row spreads them after its own `className`, so
 * one passed along would replace the padding for `wide`.
 */
interface ChoiceRowProps<Id extends ChoiceId> extends Pick<
  ChoiceProps<Id>,
  'options' | 'value' | 'onChange'
> {
  /** For options so wide that they need less padding on a phone. */
  wide?: boolean | undefined
  label: string
  hint?: string | undefined
}

/** A row with a segmented control. The label also names the control. */
export const ChoiceRow = <Id extends ChoiceId>({ label, hint, wide, ...choice }: ChoiceRowProps<Id>) => (
  <Row label={label} hint={hint}>
    <Choice aria-label={label} className={cx(wide && '@max-[22rem]:*:px-1.5')} {...choice} />
  </Row>
)

/**
 * The start of each hour in minutes: 0, 60, 120 and so on up to 1380, which is 23:00.
 */
const HOURS = Array.from({ length: 24 }, (_, hour) => hour * 60)

interface HourSelectProps {
  /** In minutes since midnight, as are `min` and `max`. */
  value: number
  /**
   * Both bounds are inclusive. With 540 and 1020 the list runs from 9:00 to 17:00, which is nine
   * options; a `min` of 90 makes it start at 120.
   */
  min?: number | undefined
  max?: number | undefined
  onChange: (minutes: number) => void
  'aria-label'?: string | undefined
}

export function HourSelect({ min = 0, max = 1380, ...props }: HourSelectProps) {
  // Subscribing, rather than reading the settings once, relabels the options as soon as the user
  // switches between the 12-hour and 24-hour clock.
  const { hour12 } = useSyncExternalStore(subscribeSettings, getSettings)
  const options = HOURS.filter((minutes) => minutes >= min && minutes <= max).map((minutes) => ({
    id: minutes,
    label: formatTime(minutes, hour12),
  }))
  return <SelectField {...props} options={options} className="w-28" />
}

interface GripProps {
  label: string
  /**
   * Zero-based. Together with `count` it disables the move that would leave the list; in a list of
   * one, both moves are disabled.
   */
  index: number
  count: number
  /**
   * Gets only the direction. The parent does the reordering, for example with `moved`.
   */
  onMove: (delta: -1 | 1) => void
  /** From `useReorderDrag`. The row needs the `itemProps` from there, which also show the grip on hover. */
  handleProps: HandleProps
}

/**
 * One button is both the drag handle and the trigger of a menu with the same moves, so reordering
 * also works without dragging. `DeleteButton` focuses the first button in the neighbouring row,
 * which is the grip only if it comes before the row's other buttons.
 */
export function Grip({ label, index, count, onMove, handleProps }: GripProps) {
  return (
    <Popover>
      <PopoverTrigger
        aria-label={`Reorder ${label}`}
        {...handleProps}
        className="grid size-6 shrink-0 cursor-grab place-items-center rounded-check text-muted-foreground opacity-0 focus-ring transition-opacity focus-visible:opacity-100 active:cursor-grabbing in-[[data-reorder-id]:hover]:opacity-100 data-[state=open]:opacity-100 pointer-coarse:opacity-100"
      >
        <GripDots className="size-4" />
      </PopoverTrigger>
      <PopoverContent align="start" className="flex w-auto flex-col p-1">
        <Button
          variant="ghost"
          size="sm"
          disabled={index === 0}
          className="justify-start -outline-offset-2"
          onClick={() => onMove(-1)}
        >
          Move up
        </Button>
        <Button
          variant="ghost"
          size="sm"
          disabled={index === count - 1}
          className="justify-start -outline-offset-2"
          onClick={() => onMove(1)}
        >
          Move down
        </Button>
      </PopoverContent>
    </Popover>
  )
}

interface ColorPickerProps {
  /**
   * With null or undefined no swatch is marked as selected.
   */
  color: string | null | undefined
  /**
   * When empty, the pill shows a dash, so that there is still something to click.
   */
  label: string
  /** Pill colours. */
  colors: readonly string[]
  onChange: (color: string) => void
}

export function ColorPicker({ color, label, colors, onChange }: ColorPickerProps) {
  return (
    <Popover>
      <PopoverTrigger
        aria-label={`Colour for ${label}`}
        title="Change colour"
        className="flex max-w-full min-w-0 rounded-pill focus-ring"
      >
        <Pill color={color}>{label || '—'}</Pill>
      </PopoverTrigger>
      <PopoverContent align="start" className="grid w-auto grid-cols-6 gap-2.5 p-3">
        {colors.map((name) => (
          <PillSwatch key={name} color={name} selected={name === color} onClick={() => onChange(name)} />
        ))}
      </PopoverContent>
    </Popover>
  )
}

interface TypeChoiceProps {
  types: readonly { id: string; label: string }[]
  value: string
  onChange: (id: string) => void
  size?: 'sm' | 'md' | undefined
}

export function TypeChoice({ types, value, onChange, size = 'md' }: TypeChoiceProps) {
  // An unknown `value` falls back to the first type, which is then shown and marked as pressed
  // without a call to `onChange`. The buttons below compare with this object, not with `value`, so
  // that the trigger and the list agree. With no types it is undefined and the trigger has no
  // text.
  const current = types.find(({ id }) => id === value) ?? types[0]
  return (
    <Popover>
      <PopoverTrigger
        aria-label={`Type: ${current?.label ?? ''}`}
        className={cx(
          'inline-flex shrink-0 items-center gap-1.5 rounded-control border border-border-strong bg-card text-soft-foreground focus-ring transition-colors hover:bg-fill-2 data-[state=open]:bg-fill-3',
          size === 'sm' ? 'h-6 rounded-menu px-2 text-label' : 'h-8 px-3 text-small',
        )}
      >
        {current?.label}
        <ChevronDown className="size-3 text-muted-foreground" />
      </PopoverTrigger>
      <PopoverContent align="end" onKeyDown={moveInList} className="flex w-auto min-w-32 flex-col p-1">
        {types.map((type) => (
          <button
            key={type.id}
            type="button"
            data-option
            aria-pressed={type === current}
            onClick={() => onChange(type.id)}
            className={cx(
              'h-menu-row rounded-menu px-2 text-left text-small focus-ring -outline-offset-2 transition-colors hover:bg-fill-2',
              type === current && 'font-medium text-primary-strong',
            )}
          >
            {type.label}
          </button>
        ))}
      </PopoverContent>
    </Popover>
  )
}

interface ResetSettingsButtonProps {
  /**
   * Called only after the user has confirmed. The result is not awaited.
   */
  onReset: () => void
  /** What the reset discards and what it keeps. */
  description: string
}

/**
 * Swaps a single button for a question with two answers. `autoFocus` works here because each swap
 * mounts new buttons.
 */
export function ResetSettingsButton({ onReset, description }: ResetSettingsButtonProps) {
  // Null until the first click, so that the button does not take the focus when it first renders. Later, it gets the
  // focus back from the question.
  const [confirming, setConfirming] = useState<boolean | null>(null)
  // Has to stay above the early return, because hooks must run in the same order on every render.
  const descriptionId = useId()
  if (!confirming) {
    return (
      <Button
        variant="secondary"
        size="sm"
        autoFocus={confirming === false}
        onClick={() => setConfirming(true)}
      >
        <RotateCcw />
        Reset page settings
      </Button>
    )
  }
  // Cancel takes the focus, so pressing Enter again after opening the question does not reset
  // anything.
  return (
    <div className="flex flex-wrap items-center gap-2">
      <p id={descriptionId} className="min-w-48 flex-1 text-small text-soft-foreground">
        {description}
      </p>
      <Button variant="ghost" size="sm" autoFocus onClick={() => setConfirming(false)}>
        Cancel
      </Button>
      <Button
        variant="danger"
        size="sm"
        aria-describedby={descriptionId}
        onClick={() => {
          // Runs before the question closes. If it throws, the question stays open.
          onReset()
          setConfirming(false)
        }}
      >
        Reset
      </Button>
    </div>
  )
}
