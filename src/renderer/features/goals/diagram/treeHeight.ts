/** The tree's measures in px. */
const ROOT_H = 36
export const ROOT_GAP = 4
export const STEP_H = 38
const ADD_H = 34
/** The sentence in place of steps, on a phone of two lines. */
const noStepsHeight = (phone: boolean) => (phone ? 44 : 26)

export function treeHeight(steps: number, locked: boolean, phone: boolean): number {
  return ROOT_H + (steps > 0 ? ROOT_GAP + steps * STEP_H : noStepsHeight(phone)) + (locked ? 0 : ADD_H)
}
