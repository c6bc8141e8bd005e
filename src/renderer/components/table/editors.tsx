export { ChoiceEditor } from './ChoiceEditor'
export { DateEditor } from './DateEditor'
export { FieldEditor } from './FieldEditor'
export type { FieldSpec } from './types'
