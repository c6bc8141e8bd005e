import { diagramStyle, type Goal } from '../model'
import { roadHeight, TURN_W } from './track'
import { treeHeight } from './treeHeight'

/** What a goal's section is laid out by. */
export interface SectionLayout {
  /** The width of the whole section in px; 0 until it is measured. */
  width: number
  phone: boolean
  locked: boolean
  folded: boolean
}

/** The section's measures in px. */
const HEADER_H = 56
/** On a phone, status and day have a line of their own. */
const PHONE_LINE_H = 28
const BELOW_H = { roadmap: 20, tree: 14 }

/** How far the road map's track stands in from the section's edges; the tree begins at the same line. */
export const trackEdges = (phone: boolean) => (phone ? { left: 34, right: 38 } : { left: 52, right: 67 })

/** The room that a road map has for its track and the turns beside it. */
export function roadWidth({ width, phone }: Pick<SectionLayout, 'width' | 'phone'>): number {
  const { left, right } = trackEdges(phone)
  return width === 0 ? 0 : width - left - right + 2 * TURN_W
}

/** Known without drawing it, so that only the goals in view need to be there. */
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
