/** All measures of the road map are in px. */
const NODE_MIN_W = 168
const CONNECTOR_W = 28
const CONNECTOR_MAX_W = 84
/** The height of a row. */
export const ROW_H = 40
export const ROW_PITCH = 56
/** The space for the turns on each side of the track. */
export const TURN_W = 26

const TRACK_MIN_W = 2 * NODE_MIN_W + CONNECTOR_W

/** Whether this width is too small even for two nodes in a row. */
export const isCramped = (width: number) => width < TRACK_MIN_W + 2 * TURN_W

interface ChainMetrics {
  /** The number of items in a row. */
  cols: number
  node: number
  connector: number
}

/** Fits the road map into a width. Spare space makes the connectors longer first, then the nodes wider. */
export function chainMetrics(width: number): ChainMetrics {
  if (width === 0) return { cols: 4, node: NODE_MIN_W, connector: CONNECTOR_W }
  const track = Math.max(TRACK_MIN_W, width - 2 * TURN_W)
  const cols = Math.max(2, Math.floor((track + CONNECTOR_W) / (NODE_MIN_W + CONNECTOR_W)))
  const gaps = cols - 1
  const slack = track - cols * NODE_MIN_W - gaps * CONNECTOR_W
  const connector = CONNECTOR_W + Math.min(CONNECTOR_MAX_W - CONNECTOR_W, slack / gaps)
  return { cols, node: (track - gaps * connector) / cols, connector }
}

export const trackWidth = ({ cols, node, connector }: ChainMetrics) => cols * node + (cols - 1) * connector

export const trackHeight = (items: number, { cols }: Pick<ChainMetrics, 'cols'>) =>
  (Math.ceil(items / cols) - 1) * ROW_PITCH + ROW_H

/** Returns the position of an item on the track. Every second row runs from right to left. */
export function trackPlace(index: number, { cols, node, connector }: ChainMetrics) {
  const row = Math.floor(index / cols)
  const column = index % cols
  const back = row % 2 === 1
  return {
    left: (back ? cols - 1 - column : column) * (node + connector),
    top: row * ROW_PITCH,
    back,
    first: column === 0,
  }
}

/** The height of the sentence that is shown if there are no steps. It may need two lines. */
const noStepsHeight = (width: number) => (isCramped(width) ? 42 : 24)

/** Returns the height of a road map with the goal, its steps and the button for a new one. */
export function roadHeight(steps: number, locked: boolean, width: number): number {
  return (
    trackHeight(1 + steps + (locked ? 0 : 1), chainMetrics(width)) + (steps > 0 ? 0 : noStepsHeight(width))
  )
}
