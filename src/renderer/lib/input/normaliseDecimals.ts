import { plainNumber, usesDecimalComma } from '../decimal'

/** The field that the user is typing in, and its text with the separators as they were typed. */
let last: { field: HTMLInputElement; keys: string } | null = null

/** The system's separator between groups of digits. */
const groupMark = () => (usesDecimalComma() ? '.' : ',')

const digits = (text: string) => text.replace(/\D/g, '')

function keysBefore(field: HTMLInputElement): string {
  const text = field.value.slice(0, field.selectionStart ?? 0)
  if (last?.field === field && digits(last.keys) === digits(text)) return last.keys
  const plain = text.replaceAll(',', '')
  return usesDecimalComma() ? plain.replace('.', ',') : plain
}

/** The typed number, if all its separators group digits. */
function grouped(keys: string): string | null {
  const number = keys.includes(groupMark()) ? plainNumber(keys) : null
  return number?.includes('.') ? null : number
}

const isDecimal = (field: EventTarget | null): field is HTMLInputElement =>
  field instanceof HTMLInputElement && field.inputMode === 'decimal'

function write(field: HTMLInputElement, text: string, from: number, inputType = 'insertText'): void {
  field.setRangeText(text, from, field.selectionEnd ?? 0, 'end')
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType, data: text }))
}

function normalise(event: InputEvent): void {
  const { target: field, data, inputType } = event
  if (!isDecimal(field)) return
  const start = field.selectionStart ?? 0
  if (/^insertFrom(Paste|Drop)$/.test(inputType)) {
    const text = data && plainNumber(data)
    if (!text || text === data) return
    event.preventDefault()
    write(field, text, start, inputType)
  } else {
    const before = keysBefore(field)
    last = { field, keys: data ? before + data : before.slice(0, -1) }
    if (data !== ',' || !usesDecimalComma()) return
    const whole = grouped(before)
    event.preventDefault()
    write(field, `${whole ?? ''}.`, whole === null ? start : 0, inputType)
  }
}

/**
 * Corrects amounts, which keep at most two decimals. In "1.234" the third digit shows that the point groups digits, so
 * it is removed. Where commas group digits, amounts drop them. Until a third digit follows, a dropped comma counts as a
 * decimal point, for users who are used to "12,50".
 */
function group(event: Event): void {
  const { target: field } = event
  if (!isDecimal(field) || last?.field !== field) return
  const index = field.selectionStart ?? 0
  if (event instanceof InputEvent && event.data === ',' && field.value[index - 1] !== ',') {
    write(field, '.', index)
    return
  }
  const [mark] = /[.,](?=\d{3}$)/.exec(last.keys) ?? []
  if (mark !== groupMark() || !/\.\d\d$/.test(field.value)) return
  const whole = grouped(last.keys)
  if (whole !== null) write(field, whole, 0)
}

/**
 * Fields for decimals need a point. While the user types, the comma of "12,50" becomes a point, and the points of
 * "1.234,50" are removed. Pasted numbers are read like those in imported files.
 */
export function normaliseDecimals(): void {
  addEventListener('beforeinput', normalise, true)
  addEventListener('input', group)
  addEventListener('focusout', () => (last = null))
}
