/** The tree's measures in px. */
const ROOT_H = 36
export const ROOT_GAP = 4
export const STEP_H = 38
const ADD_H = 34
const NO_STEPS_H = 26

export function treeHeight(steps: number, locked: boolean): number {
  return ROOT_H + (steps > 0 ? ROOT_GAP + steps * STEP_H : NO_STEPS_H) + (locked ? 0 : ADD_H)
}
