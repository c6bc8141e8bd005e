import { expect, test } from 'vitest'
import { writeNumbersAs } from '../../../test/renderer/locale'
import {
  amountText,
  CURRENCIES,
  exactText,
  formatMoney,
  groupAmount,
  parseAmount,
  sanitiseAmount,
  type Currency,
} from './money'

const currencyOf = (code: string) => CURRENCIES.find((currency) => currency.code === code) as Currency

test.each([
  ['', '', null],
  ['.', '.', null],
  ['abc', '', null],
  ['1,234.567', '1234.56', 123457],
  ['€1,234.50', '1234.50', 123450],
  ['1.2.3', '1.23', null],
  ['12.', '12.', 1200],
  ['.5', '.5', 50],
  ['-5', '5', 500],
  ['12,50', '1250', 1250],
  ['1.005', '1.00', 100],
  ['0.125', '0.12', 13],
  ['90071992547409.91', '90071992547409.91', Number.MAX_SAFE_INTEGER],
])('an amount field turns %j into %j, and the text means %j', (typed, sanitised, amount) => {
  expect([sanitiseAmount(typed), parseAmount(typed)]).toEqual([sanitised, amount])
})

test('a digit that would make the amount too large to be exact is rejected', () => {
  expect(sanitiseAmount('90071992547409.92', '90071992547409.9')).toBe('90071992547409.9')
})

test.each([
  [0, '0', '0'],
  [1200, '12', '12'],
  [1250, '12.50', '12.50'],
  [5, '0.05', '0.05'],
  [-123456700, '-1234567', '-1,234,567'],
  [null, '', ''],
])('%j is written as %j and grouped as %j', (amount, text, grouped) => {
  expect([amountText(amount), groupAmount(text)]).toEqual([text, grouped])
})

test.each([
  [-5000, currencyOf('USD'), {}, '$50.00'],
  [-5000, currencyOf('USD'), { signed: true }, '−$50.00'],
  [0, currencyOf('USD'), { signed: true }, '$0.00'],
  [2500, currencyOf('EUR'), { signed: true }, '+€25.00'],
  [123456, currencyOf('USD'), { compact: true }, '$1,235'],
  [99999, currencyOf('USD'), { compact: true }, '$999.99'],
  [12350, currencyOf('JPY'), {}, '¥124'],
  [-123450, currencyOf('PLN'), { signed: true }, '−1,234.50zł'],
  [Number.MAX_SAFE_INTEGER, currencyOf('SEK'), {}, '90,071,992,547,409.91kr'],
  [undefined, undefined, {}, '$0.00'],
])('%j in %j with %j is formatted as %s', (amount, currency, options, text) => {
  expect(formatMoney(amount, currency, options)).toBe(text)
})

test.each([
  'en-US',
  'en-IN',
  'de-DE',
  'de-AT',
  'de-CH',
  'fr-FR',
  'es-ES',
  'pl-PL',
  'sv-SE',
  'pt-PT',
  'it-CH',
  'ja-JP',
])('every amount that a system in %s shows or exports is read correctly', (locale) => {
  writeNumbersAs(locale)
  const amounts = [0, 5, 50, 1250, 99999, 100000, 123400, 123456, 1234500, 100000000, 123456789012]
  for (const amount of amounts) {
    const currencies = CURRENCIES.filter(({ decimals }) => decimals > 0 || amount % 100 === 0)
    const shown = currencies.map((currency) => formatMoney(-amount, currency, { signed: true }))
    const texts = [...shown, exactText(amount), amountText(amount)]
    expect(texts.map((text) => [text, parseAmount(text)])).toEqual(texts.map((text) => [text, amount]))
  }
})
