import { Fragment } from 'react'
import { cx } from '@/lib/cx'
import { stepSkin } from '../parts'
import { AddStepButton, GoalMark, StepButton, StepNameField } from './marks'
import { drawnSteps, type DrawingProps, type StepProps } from './steps'
import { chainMetrics, ROW_H, ROW_PITCH, trackWidth, TURN_W } from './track'

const nodeLook =
  'relative flex h-9 w-full min-w-0 items-center justify-center rounded-pill border px-3 text-row'

interface ChainProps extends DrawingProps {
  /** The room for the track and the turns beside it, in px; 0 until it is measured. */
  width: number
}

/** A goal's steps as a road that turns at the end of each row, lit as far as it has been walked. */
export function Chain({ width, ...drawing }: ChainProps) {
  const { goal, accent, locked } = drawing
  const metrics = chainMetrics(width)
  const steps = drawnSteps(goal.steps)
  const items = [null, ...steps, ...(locked ? [] : ['add' as const])]
  const rows = Array.from({ length: Math.ceil(items.length / metrics.cols) }, (_, row) =>
    items.slice(row * metrics.cols, (row + 1) * metrics.cols),
  )
  const isLit = (item: (typeof items)[number] | undefined) =>
    typeof item === 'object' && item !== null && item.step.done
  const color = (lit: boolean) => (lit ? accent : 'var(--border-strong)')

  return (
    <div style={{ width: trackWidth(metrics) }}>
      {rows.map((row, at) => {
        const back = at % 2 === 1
        const below = rows[at + 1]
        return (
          <div
            key={at}
            className={cx('relative flex items-start', back && 'flex-row-reverse')}
            style={{ height: below ? ROW_PITCH : ROW_H }}
          >
            {row.map((item, place) => (
              <Fragment key={item === null ? 'goal' : item === 'add' ? 'add' : item.step.id}>
                {place > 0 && (
                  <span
                    className="h-0.5 shrink-0 rounded-pill transition-colors duration-300"
                    style={{
                      width: metrics.connector,
                      marginTop: ROW_H / 2 - 1,
                      background: color(isLit(item)),
                    }}
                  />
                )}
                <div className="flex shrink-0 items-center" style={{ width: metrics.node, height: ROW_H }}>
                  {item === null && <GoalMark {...drawing} className={cx(nodeLook, 'font-semibold')} />}
                  {item === 'add' && <AddStepButton {...drawing} className={nodeLook} />}
                  {item !== null && item !== 'add' && <StepNode {...drawing} {...item} />}
                </div>
              </Fragment>
            ))}
            {below && <Turn back={back} color={color(isLit(below[0]))} />}
          </div>
        )
      })}
      {steps.length === 0 && (
        <p className="mt-1 text-small text-muted-foreground">
          No steps yet — the route to this goal isn’t mapped out.
        </p>
      )}
    </div>
  )
}

function Turn({ back, color }: { back: boolean; color: string }) {
  const reach = TURN_W * 1.6
  return (
    <svg
      aria-hidden
      width={TURN_W}
      height={ROW_PITCH}
      className={cx('absolute overflow-visible', back ? 'right-full -scale-x-100' : 'left-full')}
      style={{ top: ROW_H / 2 }}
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
      <StepButton {...props} className={nodeLook}>
        <span className={cx('truncate', step.done && 'line-through decoration-faint')}>
          {step.title || 'Untitled step'}
        </span>
      </StepButton>
    )
  return (
    <div className={nodeLook} style={stepSkin({ done: false, isNext, accent })}>
      <StepNameField {...props} className="absolute inset-0 size-full rounded-pill px-3 text-center" />
    </div>
  )
}
