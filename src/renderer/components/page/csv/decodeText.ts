const MARKS: Record<string, string> = { '255,254': 'utf-16le', '254,255': 'utf-16be' }

/** What spreadsheets write where they write no Unicode, by the system's language; Windows-1252 in all others. */
const CODE_PAGES = Object.entries({
  'windows-1250': 'bs cs hr hu pl ro sk sl sq',
  'windows-1251': 'be bg mk ru sr uk',
  'windows-1253': 'el',
  'windows-1254': 'tr',
  'windows-1257': 'et lt lv',
})

/** Words that nobody writes in Windows-1252: the file is from a system with another language. */
const FOREIGN = /[À-ÿ]{5}|\p{L}[¹³¿]\p{L}/u

function fromUtf8(bytes: ArrayBuffer): string | null {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return null
  }
}

function fromCodePage(bytes: ArrayBuffer): string | null {
  // Most letters make sense as UTF-8: somebody has only cut a few of them in two.
  const signs = new TextDecoder().decode(bytes).match(/[^\0-\x7F]/g) ?? []
  if (signs.filter((sign) => sign === '\uFFFD').length < signs.length / 2) return null
  const [language = ''] = new Intl.NumberFormat().resolvedOptions().locale.split('-')
  const [codePage] = CODE_PAGES.find(([, languages]) => languages.split(' ').includes(language)) ?? []
  const text = new TextDecoder(codePage ?? 'windows-1252').decode(bytes)
  return FOREIGN.test(text) ? null : text
}

/** The text of a file, whoever wrote it. Throws when it would come out garbled, and be saved like that. */
export function decodeText(bytes: ArrayBuffer): string {
  const marked = MARKS[new Uint8Array(bytes.slice(0, 2)).join()]
  const text = marked ? new TextDecoder(marked).decode(bytes) : (fromUtf8(bytes) ?? fromCodePage(bytes))
  // UTF-16 without its mark has a zero beside every letter.
  if (text === null || text.includes('\0'))
    throw new Error('That file is not UTF-8 text. Save it as UTF-8 and try again.')
  return text
}
