/** All measures of the tree are in px. */
const ROOT_H = 36
export const ROOT_GAP = 4
export const STEP_H = 38
const ADD_H = 34
/** The height of the sentence that is shown if there are no steps. On a phone, it needs two lines. */
const noStepsHeight = (phone: boolean) => (phone ? 44 : 26)

export function treeHeight(steps: number, locked: boolean, phone: boolean): number {
  return ROOT_H + (steps > 0 ? ROOT_GAP + steps * STEP_H : noStepsHeight(phone)) + (locked ? 0 : ADD_H)
}
