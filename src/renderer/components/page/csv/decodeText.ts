const MARKS: Record<string, string> = { '255,254': 'utf-16le', '254,255': 'utf-16be' }

/**
 * The code pages of spreadsheets that don't write Unicode, by the system's language. All other languages use
 * Windows-1252.
 */
const CODE_PAGES = Object.entries({
  'windows-1250': 'bs cs hr hu pl ro sk sl sq',
  'windows-1251': 'be bg mk ru sr uk',
  'windows-1253': 'el',
  'windows-1254': 'tr',
  'windows-1257': 'et lt lv',
})

/** Letters that never stand together if the code page is right: the file is from a system with another language. */
const FOREIGN = /[À-ÿ]{5}|\p{L}[¹³¿]\p{L}/u

function fromUtf8(bytes: ArrayBuffer): string | null {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return null
  }
}

function fromCodePage(bytes: ArrayBuffer): string | null {
  // Most of these characters are valid UTF-8, so only a few of them are damaged.
  const characters = new TextDecoder().decode(bytes).match(/[^\0-\x7F]/g) ?? []
  if (characters.filter((character) => character === '\uFFFD').length < characters.length / 2) return null
  const [language = ''] = new Intl.NumberFormat().resolvedOptions().locale.split('-')
  const [codePage] = CODE_PAGES.find(([, languages]) => languages.split(' ').includes(language)) ?? []
  const text = new TextDecoder(codePage ?? 'windows-1252').decode(bytes)
  return FOREIGN.test(text) ? null : text
}

/** Decodes a file of unknown encoding. Throws if the text would be garbled. */
export function decodeText(bytes: ArrayBuffer): string {
  const marked = MARKS[new Uint8Array(bytes.slice(0, 2)).join()]
  const text = marked ? new TextDecoder(marked).decode(bytes) : (fromUtf8(bytes) ?? fromCodePage(bytes))
  // UTF-16 without a byte-order mark has a zero byte beside every Latin letter.
  if (text === null || text.includes('\0'))
    throw new Error('That file is not UTF-8 text. Save it as UTF-8 and try again.')
  return text
}
