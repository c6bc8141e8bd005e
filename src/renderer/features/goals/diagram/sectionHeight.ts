import { diagramStyle, type Goal } from '../model'
import { roadHeight, TURN_W } from './track'
import { treeHeight } from './treeHeight'

/** Everything besides the goal that determines the height of its section. */
export interface SectionLayout {
  /** The width of the whole section in px; 0 until it is measured. */
  width: number
  phone: boolean
  locked: boolean
  folded: boolean
}

/** All heights are in px. */
const HEADER_H = 56
/** On a phone, the status and the date have a line of their own. */
const PHONE_LINE_H = 28
const BELOW_H = { roadmap: 20, tree: 14 }

/**
 * Returns the distances between the track of the road map and the edges of the section. A tree has the same left edge.
 */
export const trackEdges = (phone: boolean) => (phone ? { left: 34, right: 38 } : { left: 52, right: 67 })

/** Returns the width for the track of a road map and the turns on both sides. */
export function roadWidth({ width, phone }: Pick<SectionLayout, 'width' | 'phone'>): number {
  const { left, right } = trackEdges(phone)
  return width === 0 ? 0 : width - left - right + 2 * TURN_W
}

/** Computes the height without rendering the goal, since only the goals in view are rendered. */
export function sectionHeight({ diagram, steps }: Goal, layout: SectionLayout): number {
  const style = diagramStyle(diagram)
  const header = HEADER_H + (layout.phone ? PHONE_LINE_H : 0)
  if (style === 'none' || layout.folded) return header
  const drawing =
    style === 'tree'
      ? treeHeight(steps.length, layout.locked, layout.phone)
      : roadHeight(steps.length, layout.locked, roadWidth(layout))
  return header + drawing + BELOW_H[style]
}
