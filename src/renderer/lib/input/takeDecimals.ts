import { plainNumber, writesComma } from '../decimal'

/**
 * Fields for decimals take a point. The comma that the system writes in its place becomes one while it is typed, and
 * what is pasted is read as in files.
 */
export function takeDecimals(): void {
  const take = (event: InputEvent) => {
    const { target: field, data, inputType } = event
    if (!data || !(field instanceof HTMLInputElement) || field.inputMode !== 'decimal') return
    const isCopied = /^insertFrom(Paste|Drop)$/.test(inputType)
    const text = isCopied ? plainNumber(data) : data === ',' && writesComma() ? '.' : null
    if (text === null || text === data) return
    event.preventDefault()
    field.setRangeText(text, field.selectionStart ?? 0, field.selectionEnd ?? 0, 'end')
    field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType, data: text }))
  }
  addEventListener('beforeinput', take, true)
}
