import { plainNumber, writesComma } from '../decimal'

/** The field that is written in, and its text with the marks that were typed. */
let last: { field: HTMLInputElement; keys: string } | null = null

const digits = (text: string) => text.replace(/\D/g, '')

function keysBefore(field: HTMLInputElement): string {
  const text = field.value.slice(0, field.selectionStart ?? 0)
  if (last?.field === field && digits(last.keys) === digits(text)) return last.keys
  return text.replaceAll(',', '').replace('.', ',')
}

/** The number in the keys when all their points group digits. */
function grouped(keys: string): string | null {
  const number = keys.includes('.') ? plainNumber(keys) : null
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
  } else if (writesComma()) {
    const before = keysBefore(field)
    last = { field, keys: data ? before + data : before.slice(0, -1) }
    if (data !== ',') return
    const whole = grouped(before)
    event.preventDefault()
    write(field, `${whole ?? ''}.`, whole === null ? start : 0, inputType)
  }
}

/** An amount takes no third decimal. That "1.234" has one says that its point groups digits. */
function group({ target: field }: Event): void {
  if (!isDecimal(field) || last?.field !== field) return
  if (!/\.\d{3}$/.test(last.keys) || !/\.\d\d$/.test(field.value)) return
  const whole = grouped(last.keys)
  if (whole !== null) write(field, whole, 0)
}

/**
 * Fields for decimals take a point. The comma that the system writes in its place becomes one while it is typed, the
 * points of "1.234,50" go, and what is pasted is read as in files.
 */
export function takeDecimals(): void {
  addEventListener('beforeinput', take, true)
  addEventListener('input', group)
  addEventListener('focusout', () => (last = null))
}
