/*
 * Renders the line above a goal's diagram: the title button, the status and target date, the
 * progress and the quiet controls on the right. On a phone the status and date move to a second
 * line, and the colour and details buttons are left out. The header sits inside a section that
 * selects the goal on a click and opens its details on a double click, so its own controls stop
 * their clicks from bubbling. It keeps no state; changes go out through actions and onPatch.
 */
import { Calendar, ChevronDown, ChevronRight, Palette, PanelRight } from 'lucide-react'
import type { ComponentProps, MouseEvent } from 'react'
import { ColorPickerPopover } from '@/components/ui/fields/ColorSwatches'
import { IconButton } from '@/components/ui/IconButton'
import { ActionsButton } from '@/components/ui/layers/menu'
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import type { Menu } from '@/lib/menu'
import { asPercent } from '@/lib/percent'
import { statusMeta } from '@/lib/statuses'
import { useCanEdit } from '@/workspace/focusMode'
import type { Patch } from '@/workspace/records/types'
import {
  diagramStyle,
  isBehind,
  isDone,
  progressHint,
  progressIsAuto,
  titleOf,
  withFullCompletion,
  withoutFullCompletion,
  type Goal,
} from '../model'
import type { GoalActions } from './GoalSection'

/**
 * The subcomponents TitleButton and StatusAndDate receive these props whole and pick what they
 * need.
 */
interface GoalHeaderProps {
  goal: Goal
  today: string
  /**
   * Moves the status and date to a line of their own, and shows the progress only while the steps
   * are folded away.
   */
  phone: boolean
  highlightBehind: boolean
  /**
   * Turns off changes to the colour and the status here; folding and opening the details still
   * work.
   */
  locked: boolean
  /** The steps are shown below. */
  open: boolean
  /**
   * Tints the palette icon, but only if the goal has a colour of its own.
   */
  accent: string
  /**
   * The progress as a fraction, so 0.35 shows as 35%; null hides the percentage.
   */
  value: number | null
  menu: Menu
  actions: Pick<GoalActions, 'onFold' | 'onOpenDetails' | 'onToggleAchieved'>
  onPatch: (patch: Patch<Goal>) => void
}

/** Hidden until the pointer or the keyboard focus is in the goal. */
const shownOnHover =
  'opacity-0 transition group-hover:opacity-100 group-has-focus-visible:opacity-100 data-[state=open]:opacity-100'
/** Hidden if the name needs the space, as beside a panel in a small window. The panel has these controls as well. */
const hiddenIfNarrow = '@max-3xl:hidden'

/**
 * Wraps an action so that the event does not reach the section, where a click would also select
 * the goal and a double click would open its details.
 */
const buttonClick = (run: () => void) => (event: MouseEvent) => {
  event.stopPropagation()
  run()
}

/** The line above the diagram of a goal. */
export function GoalHeader(props: GoalHeaderProps) {
  const { goal, phone, locked, open, accent, value, menu, actions, onPatch } = props
  const canEdit = useCanEdit()
  // A goal without a diagram is never open either, so the style has to be checked too. A folded
  // goal always shows its progress, as its steps are out of sight; otherwise the progress appears
  // on hover, and not at all on a phone.
  const isFolded = !open && diagramStyle(goal.diagram) !== 'none'
  // Only for the labels of the buttons: a title of blanks gives "Open goal" and not a label that
  // ends in nothing.
  const name = goal.title.trim() || 'goal'
  return (
    <>
      <header className="@container flex h-14 items-center gap-3 pr-3.5 pl-4">
        <TitleButton {...props} />
        {!phone && <StatusAndDate {...props} />}
        <span className="min-w-0 flex-1" />
        {value !== null && (isFolded || !phone) && (
          <span
            title={progressHint(goal)}
            className={cx(
              !isFolded && cx(shownOnHover, hiddenIfNarrow),
              'mr-1.5 font-display text-body tabular-nums',
              progressIsAuto(goal) ? 'text-muted-foreground' : 'font-medium',
            )}
          >
            {asPercent(value)}%
          </span>
        )}
        <span className="flex shrink-0 items-center gap-1.5">
          {!phone && !locked && canEdit && (
            <ColorPickerPopover
              value={goal.color}
              onChange={(color) => onPatch({ color })}
              trigger={
                <QuietButton label={`Colour for ${name}`} title="Chain colour" className={hiddenIfNarrow}>
                  <Palette className="size-4" style={goal.color ? { color: accent } : undefined} />
                </QuietButton>
              }
            />
          )}
          {!phone && (
            <QuietButton
              label={`Open ${name}`}
              title="Open details"
              onClick={() => actions.onOpenDetails(goal)}
            >
              <PanelRight className="size-4" />
            </QuietButton>
          )}
          <ActionsButton
            items={menu}
            align="end"
            label={`Actions for ${name}`}
            className={cx('size-7', shownOnHover, 'pointer-coarse:opacity-100')}
          />
        </span>
      </header>
      {phone && (
        <div className="-mt-1 flex h-8 items-start gap-3 pl-10.5">
          <StatusAndDate {...props} />
        </div>
      )}
    </>
  )
}

/**
 * Folds or unfolds the steps. A goal without a diagram has nothing to fold, so the button opens
 * the details instead and has neither an arrow nor an expanded state. The space for the arrow
 * stays, so that all titles line up.
 */
function TitleButton({ goal, open, actions }: GoalHeaderProps) {
  const hasDiagram = diagramStyle(goal.diagram) !== 'none'
  const Arrow = open ? ChevronDown : ChevronRight
  const hint = open ? 'Hide steps' : 'Show steps'
  return (
    <button
      type="button"
      title={hasDiagram ? hint : 'Open details'}
      aria-expanded={hasDiagram ? open : undefined}
      onClick={buttonClick(() => (hasDiagram ? actions.onFold(goal.id) : actions.onOpenDetails(goal)))}
      className="flex min-w-0 items-center rounded-menu text-left focus-ring"
    >
      <span className="mr-0.5 grid w-6 shrink-0 place-items-center text-muted-foreground">
        {hasDiagram && <Arrow className="size-4" />}
      </span>
      <span
        className={cx(
          'line-clamp-2 font-display text-[18px]/5.5 font-[640] tracking-[-0.01em]',
          isDone(goal) && 'text-muted-foreground line-through decoration-faint',
          !goal.title.trim() && 'text-muted-foreground italic',
        )}
      >
        {titleOf(goal)}
      </span>
    </button>
  )
}

/** The status and the target date of the goal. */
function StatusAndDate({ goal, today, highlightBehind, locked, actions }: GoalHeaderProps) {
  const status = statusMeta(goal.status)
  // The hint follows the same isDone test as the double click below, so the two have to change
  // together.
  const hint = isDone(goal) ? 'Double-click to restore the steps' : 'Double-click to mark everything done'
  return (
    <>
      <Pill
        color={status.color}
        title={locked ? 'This page is locked' : hint}
        className="shrink-0"
        onClick={(event) => event.stopPropagation()}
        onDoubleClick={buttonClick(() => {
          // The lock is checked inside the handler so that a double click on a locked page is
          // still stopped here and does not open the details. The change is passed explicitly
          // because onToggleAchieved would otherwise leave the steps as they are.
          if (!locked)
            actions.onToggleAchieved(goal, isDone(goal) ? withoutFullCompletion : withFullCompletion)
        })}
      >
        {status.label}
      </Pill>
      {goal.targetDate && (
        <span
          title={`Target: ${formatDayDate(goal.targetDate)}`}
          className={cx(
            'flex shrink-0 items-center gap-1.5 text-small/6',
            highlightBehind && isBehind(goal, today) && 'font-medium text-danger-text',
          )}
        >
          <Calendar className="size-3.5" />
          {formatDayDate(goal.targetDate)}
        </span>
      )}
    </>
  )
}

/** A button whose click does not select the goal as well. */
function QuietButton({ onClick, className, ...props }: ComponentProps<typeof IconButton>) {
  // Takes onClick and className out of the props, as both are combined with its own and must not
  // be overwritten by the spread.
  return (
    <IconButton
      size="sm"
      {...props}
      onClick={(event) => {
        // Stops the event first, then passes it on; the handler is optional, and the colour button
        // sets none itself.
        event.stopPropagation()
        onClick?.(event)
      }}
      className={cx(shownOnHover, className)}
    />
  )
}
