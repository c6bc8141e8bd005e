/** An axis in minutes, from 0 to `max` in `ticks` equal steps. */
interface Axis {
  step: number
  ticks: number
  max: number
}

const STEPS = [5, 10, 15, 20, 30, 45, 60, 90, 120, 180, 240, 360, 480, 720]
const DIVISIONS = [4, 3]
const MIN_CEILING = 60

const roundness = (step: number) => (step % 60 === 0 ? 0 : [15, 30, 45].includes(step) ? 1 : 2)

/** Returns the shortest axis that reaches the peak with round steps. */
export function niceAxis(peak: number): Axis {
  const target = Math.max(peak, MIN_CEILING)
  const fitting = DIVISIONS.flatMap((ticks): Axis[] => {
    const step = STEPS.find((each) => each * ticks >= target)
    return step === undefined ? [] : [{ step, ticks, max: step * ticks }]
  })
  const [best] = fitting.sort((a, b) => a.max - b.max || roundness(a.step) - roundness(b.step))
  if (best) return best
  const step = Math.ceil(target / 4 / 60) * 60
  return { step, ticks: 4, max: step * 4 }
}

/** "45m", or "1.5h" on an axis of hours. */
export function tickLabel(minutes: number, { step }: Axis): string {
  if (minutes === 0) return '0'
  if (step < 60) return `${minutes}m`
  const hours = minutes / 60
  return `${Number.isInteger(hours) ? hours : hours.toFixed(1)}h`
}
