/*
 * Feeds raw bytes to `decodeText` under a mocked system language and expects either the exact text
 * or, where the table has null, the error.
 */
import { expect, test, vi } from 'vitest'
import { decodeText } from './decodeText'

/**
 * The bytes are in the machine's own order, which the decoder learns from the mark at the start.
 */
const utf16 = (text: string) => new Uint8Array(Uint16Array.from(text, (char) => char.charCodeAt(0)).buffer)
const bytes = (...parts: (string | number)[]) =>
  Uint8Array.from(
    parts.flatMap((part) => (typeof part === 'string' ? [...new TextEncoder().encode(part)] : part)),
  )

// In Windows-1252, 0xb3 is "³", which gives the Polish file away between two letters. In the
// damaged file, 1 of 3 non-ASCII characters is broken, less than the half at which a code page is
// tried.
test.each([
  ['UTF-8', 'en-US', bytes('\uFEFFМолоко, 牛乳, œufs'), 'Молоко, 牛乳, œufs'],
  ['UTF-16', 'en-US', utf16('\uFEFFМолоко, Äpfel'), 'Молоко, Äpfel'],
  ['Windows-1252', 'fr-FR', bytes('cr', 0xe9, 0xe9, 'e ', 0xe0, ' 5', 0xa0, 'm', 0xb2), 'créée à 5\u00A0m²'],
  ['the Polish code page on a Polish system', 'pl-PL', bytes('m', 0xb9, 'ka ', 0xbf, 'ytnia'), 'mąka żytnia'],
  ['the Polish code page on another system', 'en-US', bytes('p', 0xb3, 'atno', 0x9c, 0xe6), null],
  ['the Russian code page on another system', 'de-DE', bytes(0xcc, 0xee, 0xeb, 0xee, 0xea, 0xee), null],
  ['UTF-8 with a damaged letter', 'pl-PL', bytes('mąka żytnia, ', 0xc5), null],
  ['UTF-16 without a byte-order mark', 'en-US', utf16('Milk'), null],
])('a file in %s is decoded, or refused if it would be garbled', (_, locale, content, text) => {
  vi.spyOn(Intl.NumberFormat.prototype, 'resolvedOptions').mockReturnValue({
    locale,
  } as Intl.ResolvedNumberFormatOptions)
  const read = () => decodeText(content.buffer)
  if (text === null) expect(read).toThrow('That file is not UTF-8 text.')
  else expect(read()).toBe(text)
})
