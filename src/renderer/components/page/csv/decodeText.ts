/** What spreadsheets write where they write no UTF-8, by the system's language; Windows-1252 in all others. */
const CODE_PAGES = Object.entries({
  'windows-1250': 'bs cs hr hu pl ro sk sl sq',
  'windows-1251': 'be bg mk ru sr uk',
  'windows-1253': 'el',
  'windows-1254': 'tr',
  'windows-1257': 'et lt lv',
})
const MARKS: Record<string, string> = { '255,254': 'utf-16le', '254,255': 'utf-16be' }

function encodingOf(bytes: ArrayBuffer): string {
  const [language = ''] = new Intl.NumberFormat().resolvedOptions().locale.split('-')
  const [codePage] = CODE_PAGES.find(([, languages]) => languages.split(' ').includes(language)) ?? []
  return MARKS[new Uint8Array(bytes.slice(0, 2)).join()] ?? codePage ?? 'windows-1252'
}

function fromUtf8(bytes: ArrayBuffer): string | null {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return null
  }
}

/** Words that nobody writes in Windows-1252: the file is from a system with another language. */
const GARBLED = /[À-ÿ]{5}|\p{L}[¹³¿]\p{L}/u

/** The text of a file, whoever wrote it. Throws when it would come out garbled, and be saved like that. */
export function decodeText(bytes: ArrayBuffer): string {
  const plain = fromUtf8(bytes)
  const text = plain ?? new TextDecoder(encodingOf(bytes)).decode(bytes)
  // UTF-16 without its mark has a zero beside every letter.
  if (text.includes('\0') || (plain === null && GARBLED.test(text)))
    throw new Error('That file is not UTF-8 text. Save it as UTF-8 and try again.')
  return text
}
