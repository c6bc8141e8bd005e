/** The room for the last line, which a line break at the end leaves without a letter. */
const END = '\u200b'

/** The text as the field lays it out, which itself does not tell where its lines are. */
function layOut(field: HTMLTextAreaElement): HTMLElement {
  const copy = document.createElement('div')
  const look = getComputedStyle(field)
  for (const name of Array.from(look)) copy.style.setProperty(name, look.getPropertyValue(name))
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

/** Whether the caret stands in the first line that is seen of a text, or in its last one. */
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
