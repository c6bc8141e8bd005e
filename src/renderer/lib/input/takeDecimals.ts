import { plainNumber, writesComma } from '../decimal'

/** The field that is written in, and its text with the marks that were typed. */
let last: { field: HTMLInputElement; keys: string } | null = null

/** What the system writes between groups of digits. */
const groupMark = () => (writesComma() ? '.' : ',')

const digits = (text: string) => text.replace(/\D/g, '')

function keysBefore(field: HTMLInputElement): string {
  const text = field.value.slice(0, field.selectionStart ?? 0)
  if (last?.field === field && digits(last.keys) === digits(text)) return last.keys
  const plain = text.replaceAll(',', '')
  return writesComma() ? plain.replace('.', ',') : plain
}

/** The number in the keys when all their marks group digits. */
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

function take(event: InputEvent): void {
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
    if (data !== ',' || !writesComma()) return
    const whole = grouped(before)
    event.preventDefault()
    write(field, `${whole ?? ''}.`, whole === null ? start : 0, inputType)
  }
}

/**
 * An amount takes no third decimal. That "1.234" has one says that its point groups digits. Where the comma groups them,
 * an amount drops it; until a third digit follows it is the decimal mark of somebody who is used to "12,50".
 */
function group(event: Event): void {
  const { target: field } = event
  if (!isDecimal(field) || last?.field !== field) return
  const place = field.selectionStart ?? 0
  if (event instanceof InputEvent && event.data === ',' && field.value[place - 1] !== ',') {
    write(field, '.', place)
    return
  }
  const [mark] = /[.,](?=\d{3}$)/.exec(last.keys) ?? []
  if (mark !== groupMark() || !/\.\d\d$/.test(field.value)) return
  const whole = grouped(last.keys)
  if (whole !== null) write(field, whole, 0)
}

/**
 * Fields for decimals take a point. The comma of "12,50" becomes one while it is typed, the points of "1.234,50" go, and
 * what is pasted is read as in files.
 */
export function takeDecimals(): void {
  addEventListener('beforeinput', take, true)
  addEventListener('input', group)
  addEventListener('focusout', () => (last = null))
}
