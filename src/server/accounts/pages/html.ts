/** Text that `html` inserts as markup. It escapes all other values. */
export class Html {
  readonly text: string
  constructor(text: string) {
    this.text = text
  }
}

type Part = Html | string | number | undefined | false

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}
const escape = (text: string) => text.replace(/[&<>"']/g, (letter) => ESCAPES[letter] ?? letter)

export function html(strings: TemplateStringsArray, ...parts: Part[]): Html {
  const show = (part: Part) => {
    if (part === undefined || part === false) return ''
    return part instanceof Html ? part.text : escape(String(part))
  }
  return new Html(strings.reduce((text, next, index) => text + show(parts[index - 1]) + next))
}
