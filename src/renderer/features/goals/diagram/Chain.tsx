import { cx } from '@/lib/cx'
import { stepTitle } from '../model'
import { stepSkin } from '../parts'
import { AddStepButton, GoalMark, StepButton, StepNameField } from './marks'
import { withStepState, type DiagramProps, type StepProps } from './steps'
import {
  chainMetrics,
  isCramped,
  ROW_H,
  ROW_PITCH,
  trackHeight,
  trackPlace,
  trackWidth,
  TURN_W,
} from './track'

const nodeStyles =
  'relative flex h-9 w-full min-w-0 items-center justify-center rounded-pill border px-3 text-row'

interface ChainProps extends DiagramProps {
  /** The width for the track and the turns on both sides, in px; 0 until it is measured. */
  width: number
}

/**
 * The steps of a goal as a road that turns at the end of each row. The road to a done step has the colour of the goal.
 */
export function Chain({ width, ...drawing }: ChainProps) {
  const { goal, accent, locked } = drawing
  const metrics = chainMetrics(width)
  const steps = withStepState(goal.steps)
  const items = [null, ...steps, ...(locked ? [] : ['add' as const])]
  const isReached = (item: (typeof items)[number]) => item !== null && item !== 'add' && item.step.done

  return (
    <div style={{ width: trackWidth(metrics) }}>
      <div className="relative" style={{ height: trackHeight(items.length, metrics) }}>
        {items.map((item, index) => {
          const { left, top, back, first } = trackPlace(index, metrics)
          const connection = { back, color: isReached(item) ? accent : 'var(--border-strong)' }
          return (
            <div
              key={item === null ? 'goal' : item === 'add' ? 'add' : item.step.id}
              className="absolute flex items-center"
              style={{ left, top, width: metrics.node, height: ROW_H }}
            >
              {index > 0 &&
                (first ? <Turn {...connection} /> : <Connector {...connection} width={metrics.connector} />)}
              {item === null && <GoalMark {...drawing} className={cx(nodeStyles, 'font-semibold')} />}
              {item === 'add' && <AddStepButton {...drawing} className={nodeStyles} />}
              {item !== null && item !== 'add' && <StepNode {...drawing} {...item} />}
            </div>
          )
        })}
      </div>
      {steps.length === 0 && (
        // The track may be wider than the window and scroll, but this sentence must fit into the window.
        <p
          className="mt-1 text-small text-muted-foreground"
          style={{ maxWidth: isCramped(width) ? width - TURN_W : undefined }}
        >
          No steps yet — the route to this goal isn’t mapped out.
        </p>
      )}
    </div>
  )
}

interface ConnectionProps {
  /** The connection leads into a row that runs from right to left. */
  back: boolean
  color: string
}

/** Connects a node with the previous one in the same row. */
function Connector({ back, color, width }: ConnectionProps & { width: number }) {
  return (
    <span
      className={cx(
        'absolute h-0.5 rounded-pill transition-colors duration-300',
        back ? 'left-full' : 'right-full',
      )}
      style={{ width, background: color }}
    />
  )
}

/** Connects the first node of a row with the row above. */
function Turn({ back, color }: ConnectionProps) {
  const reach = TURN_W * 1.6
  return (
    <svg
      aria-hidden
      width={TURN_W}
      height={ROW_PITCH}
      className={cx('absolute overflow-visible', back ? 'left-full' : 'right-full -scale-x-100')}
      style={{ bottom: ROW_H / 2 }}
    >
      <path
        d={`M0 0C${reach} 0 ${reach} ${ROW_PITCH} 0 ${ROW_PITCH}`}
        fill="none"
        strokeWidth="2"
        strokeLinecap="round"
        className="transition-[stroke] duration-300"
        style={{ stroke: color }}
      />
    </svg>
  )
}

function StepNode(props: StepProps) {
  const { step, isNext, accent, renaming } = props
  if (renaming !== step.id)
    return (
      <StepButton {...props} className={nodeStyles}>
        <span
          className={cx(
            'line-clamp-2 text-center leading-[15px] text-balance',
            step.done && 'line-through decoration-faint',
          )}
        >
          {stepTitle(step)}
        </span>
      </StepButton>
    )
  return (
    <div className={nodeStyles} style={stepSkin({ done: false, isNext, accent })}>
      <StepNameField {...props} className="absolute inset-0 size-full rounded-pill px-3 text-center" />
    </div>
  )
}
