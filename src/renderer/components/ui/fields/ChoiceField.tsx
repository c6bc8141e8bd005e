/*
 * Draws lists of coloured options and the controls that open them in a popover. `ChoiceOptions` is
 * the shared list: it keeps no selection, asks `isOn` about its options and passes a clicked id to
 * `onChoose`. `ChoicePopover` and `ChoiceField` wrap it and keep the open state, while the value
 * stays with the caller, so a choice shows only once the caller passes the new value back.
 * `ChoiceField` takes one id or a list of ids, told apart by `multi`, and can also fit its trigger
 * to the measured width of its pills.
 */
import { Check, ChevronDown, Settings2 } from 'lucide-react'
import { useEffect, useRef, useState, type ReactNode, type RefObject } from 'react'
import { cx } from '@/lib/cx'
import { moveInList } from '@/components/ui/layers/listKeys'
import { useScrollLock } from '@/components/ui/layers/menu'
import { OverflowPills, Pill, vocabularyItem, type VocabularyItem } from '@/components/ui/Pill'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'

/** Styles for the panel of every list of choices. */
export const CHOICE_PANEL = 'flex w-auto max-w-64 min-w-40 flex-col p-1'

interface ChoiceOptionsProps {
  options: readonly VocabularyItem[]
  /**
   * Runs twice per option on a render, once for the pressed state and once for the check mark, so
   * it must be cheap and have no side effects.
   */
  isOn: (id: string) => boolean
  onChoose: (id: string) => void
  empty?: string | undefined
}

/**
 * Serves single and multiple choice alike, because what a click means is decided in `onChoose`.
 * The check mark is hidden with `invisible` instead of being left out, so it keeps its space and
 * the pills do not shift when a choice changes.
 */
export function ChoiceOptions({ options, isOn, onChoose, empty }: ChoiceOptionsProps) {
  if (options.length === 0)
    return <p className="min-h-7 px-2 py-1.5 text-small text-muted-foreground">{empty}</p>
  return (
    <div data-lenis-prevent onKeyDown={moveInList} className="max-h-64 overflow-y-auto overscroll-contain">
      {options.map((option) => (
        <button
          key={option.id}
          type="button"
          data-option={option.id}
          aria-pressed={isOn(option.id)}
          onClick={() => onChoose(option.id)}
          className="flex min-h-menu-row w-full items-center gap-3 rounded-menu px-2 py-1 text-left focus-ring -outline-offset-2 transition-colors hover:bg-fill-2"
        >
          <span className="flex min-w-0 flex-1">
            <Pill color={option.color}>{option.label}</Pill>
          </span>
          <Check className={cx('size-4 shrink-0 text-primary-strong', !isOn(option.id) && 'invisible')} />
        </button>
      ))}
    </div>
  )
}

/**
 * Shared by the settings link and the "Clear" button. The disabled styles matter for "Clear",
 * which stays visible but cannot be pressed while nothing is chosen.
 */
const footerButton =
  'focus-ring flex min-h-menu-row w-full items-center gap-2 rounded-menu px-2 text-left text-label text-balance text-soft-foreground -outline-offset-2 transition-colors hover:bg-fill-2 hover:text-foreground disabled:pointer-events-none disabled:opacity-50'

interface ManageChoicesLinkProps {
  /** Opens the page settings at the list of these options. */
  onOpenSettings?: (() => void) | undefined
  label?: string | undefined
}

/**
 * Draws nothing without `onOpenSettings`, so a caller can include it without a check of its own.
 * The negative side margins cancel the padding of `CHOICE_PANEL`, which lets the dividing line
 * reach both edges of the panel.
 */
export function ManageChoicesLink({
  onOpenSettings,
  label = 'Edit tags in page settings',
}: ManageChoicesLinkProps) {
  if (!onOpenSettings) return null
  return (
    <div className="-mx-1 mt-1 border-t border-border px-1 pt-1">
      <button type="button" onClick={() => onOpenSettings()} className={footerButton}>
        <Settings2 className="size-3.5 shrink-0" />
        {label}
      </button>
    </div>
  )
}

interface ChoicePopoverProps {
  options: readonly VocabularyItem[]
  value: string | null | undefined
  onChange: (id: string) => void
  /** What the trigger shows, usually the pill of the current value. */
  children: ReactNode
  align?: 'start' | 'center' | 'end' | undefined
}

/** A list of options behind any trigger, of which one can be chosen. */
export function ChoicePopover({ options, value, onChange, children, align = 'end' }: ChoicePopoverProps) {
  // The open state is held here so that a choice can close the list.
  const [open, setOpen] = useState(false)
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger className="max-w-full min-w-0 rounded-pill focus-ring">{children}</PopoverTrigger>
      <PopoverContent align={align} className={CHOICE_PANEL}>
        <ChoiceOptions
          options={options}
          isOn={(id) => id === value}
          onChoose={(id) => {
            // Choosing the current option again is reported like any other choice, and also closes
            // the list.
            onChange(id)
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}

interface SharedProps {
  options: readonly VocabularyItem[]
  placeholder?: string | undefined
  /** The text that is shown when there are no options. */
  empty?: string | undefined
  footer?: ReactNode
  /** When given, the list has a "Clear" button. */
  onClear?: (() => void) | undefined
  /** Keeps the pills in one line and counts the hidden ones. Otherwise the pills wrap. */
  overflow?: boolean | undefined
  /** The accessible name begins with this. The chosen options follow. */
  'aria-label'?: string | undefined
  className?: string | undefined
}

interface SingleProps extends SharedProps {
  /**
   * Tells the two kinds of props apart. Leaving it out means a single choice, so checking
   * `props.multi` is enough for TypeScript to know the types of `value` and `onChange`.
   */
  multi?: false | undefined
  /** Closes the list after a choice. */
  closeOnChoice?: boolean | undefined
  /** How to show a value that is not among the options. By default it counts as no value. */
  resolve?: ((id: string) => VocabularyItem) | undefined
  value: string | null | undefined
  onChange: (id: string) => void
}

interface MultiProps extends SharedProps {
  multi: true
  value: readonly string[] | null | undefined
  /**
   * Receives the whole new list, not just the id that was clicked.
   */
  onChange: (ids: string[]) => void
}

/**
 * Turns the value into the items to draw. With `multi`, each id gives one item in the order of
 * `value`, even if the id is not among the options. A single value gives a list of one item or
 * none, so the field can treat both kinds alike.
 */
function chosenItems(props: SingleProps | MultiProps): VocabularyItem[] {
  if (props.multi) return (props.value ?? []).map((id) => vocabularyItem(props.options, id))
  const { value, options, resolve } = props
  // An empty string counts as no value, just like null. An id that is not among the options goes
  // to `resolve`; without that function the result is an empty list and the placeholder shows.
  const chosen = value ? (options.find(({ id }) => id === value) ?? resolve?.(value)) : undefined
  return chosen ? [chosen] : []
}

/** The width of the page or dialog around the element. */
function useAvailableWidth(element: RefObject<HTMLElement | null>, active: boolean): number {
  // Stays 0 until the observer first reports, which it does soon after `observe`, even without a
  // resize. While `active` is false nothing is observed.
  const [width, setWidth] = useState(0)
  useEffect(() => {
    if (!active || !element.current) return
    // Watches the nearest page or dialog and not the element itself, whose own width depends on
    // its content. Outside both, the body is used.
    const region = element.current.closest('main, [role="dialog"]') ?? document.body
    const observer = new ResizeObserver(() => setWidth(region.clientWidth))
    observer.observe(region)
    return () => observer.disconnect()
  }, [element, active])
  return width
}

/** The width of the chevron, its gap and the padding of the trigger. */
const TRIGGER_REST = 30

export function ChoiceField(props: SingleProps | MultiProps) {
  const { options, placeholder = 'Empty', empty, footer, onClear, overflow = false } = props
  const [open, setOpen] = useState(false)
  useScrollLock(open)

  const chosen = chosenItems(props)
  // Identifies the chosen items and their order, so that a measured width can be matched to the
  // pills it was taken from.
  const key = chosen.map(({ id }) => id).join(',')
  const [row, setRow] = useState<{ key: string; width: number } | null>(null)
  const measure = (width: number) => setRow({ key, width })
  // A width measured for other items is ignored, and the trigger then takes its size from its
  // classes until the new pills are measured. For example, a row of 120 pixels gives a trigger of
  // 150.
  const width = overflow && row?.key === key && row.width > 0 ? row.width + TRIGGER_REST : undefined

  // The field is only as wide as its visible pills, so it cannot notice by itself that there is room for more.
  const trigger = useRef<HTMLButtonElement>(null)
  // Serves as the `key` of the pills: when the surrounding width changes, React mounts them anew
  // instead of updating them. Without `overflow` it stays 0.
  const room = useAvailableWidth(trigger, overflow)

  // Handles a click in the list. A single choice reports the id, even if it is already chosen, so
  // a second click does not clear it. The list stays open unless `closeOnChoice` is set.
  const choose = (id: string) => {
    if (!props.multi) {
      props.onChange(id)
      if (props.closeOnChoice) setOpen(false)
      return
    }
    const now = props.value ?? []
    // Toggles the id in a new array and leaves `value` untouched. From ['a', 'b'], choosing 'a'
    // gives ['b'], and choosing 'c' gives ['a', 'b', 'c'], so new choices go to the end.
    props.onChange(now.includes(id) ? now.filter((other) => other !== id) : [...now, id])
  }
  const isOn = (id: string) => (props.multi ? (props.value ?? []).includes(id) : id === props.value)

  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        ref={trigger}
        className={cx(
          'group relative flex min-h-8 items-center gap-1.5 rounded-control px-1.5 py-1 text-left focus-ring transition hover:bg-fill-2 hover:inset-ring hover:inset-ring-border data-[state=open]:bg-fill-3',
          overflow ? 'max-w-full' : 'w-full',
          props.className,
        )}
        style={{ width }}
      >
        {props['aria-label'] && <span className="sr-only">{props['aria-label']}, </span>}
        <span className="min-w-0 flex-1">
          {chosen.length === 0 ? (
            <span className="text-small text-muted-foreground">{placeholder}</span>
          ) : overflow ? (
            <OverflowPills key={room} items={chosen} onMeasure={measure} onClamp={measure} />
          ) : (
            <span className="flex flex-wrap gap-1">
              {chosen.map((item) => (
                <Pill key={item.id} color={item.color}>
                  {item.label}
                </Pill>
              ))}
            </span>
          )}
        </span>
        <ChevronDown className="size-3 shrink-0 text-muted-foreground opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100 group-data-[state=open]:opacity-100 pointer-coarse:opacity-100" />
      </PopoverTrigger>
      <PopoverContent align="start" className={CHOICE_PANEL}>
        <ChoiceOptions options={options} isOn={isOn} onChoose={choose} empty={empty} />
        {onClear && (
          <div className="-mx-1 mt-1 border-t border-border px-1 pt-1">
            <button
              type="button"
              disabled={chosen.length === 0}
              onClick={() => onClear()}
              className={footerButton}
            >
              Clear
            </button>
          </div>
        )}
        {footer}
      </PopoverContent>
    </Popover>
  )
}
