/** A character without width, so that an empty last line can be measured, too. */
const END = '\u200b'

/** A copy of the field for measuring positions, since text areas have no API for that. */
function layOut(field: HTMLTextAreaElement): HTMLElement {
  const copy = document.createElement('div')
  const styles = getComputedStyle(field)
  for (const name of Array.from(styles)) copy.style.setProperty(name, styles.getPropertyValue(name))
  Object.assign(copy.style, {
    position: 'fixed',
    visibility: 'hidden',
    contentVisibility: 'visible',
    height: 'auto',
    width: `${field.offsetWidth}px`,
    boxSizing: 'border-box',
  })
  copy.textContent = field.value + END
  return copy
}

/** Whether the caret is in the first or last line on screen. A long line that wraps counts as several. */
export function isInEdgeLine(field: HTMLTextAreaElement, edge: 'first' | 'last'): boolean {
  const { value, selectionStart, selectionEnd } = field
  const [from, to] = edge === 'first' ? [0, selectionStart] : [selectionEnd, value.length]
  if (value.slice(from, to).includes('\n')) return false
  const copy = layOut(field)
  document.body.append(copy)
  const text = copy.firstChild as Text
  const topOf = (at: number) => {
    const range = document.createRange()
    range.setStart(text, at)
    range.setEnd(text, at + 1)
    return range.getBoundingClientRect().top
  }
  const isSame = Math.abs(topOf(from) - topOf(to)) < 1
  copy.remove()
  return isSame
}
