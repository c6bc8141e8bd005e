/*
 * Runs every row through `plainNumber` twice, first with a single point read as a decimal mark,
 * then with it allowed to group digits.
 */
import { expect, test } from 'vitest'
import { plainNumber } from './decimal'

// The third value defaults to the second, so only '1.234' needs one: it reads as 1.234 or 1234.
test.each<[text: string, plain: string | null, whereCommasAreDecimal?: string | null]>([
  ['12,50', '12.50'],
  ['1,234', '1234'],
  ['1,234.50', '1234.50'],
  ['1.234,50', '1234.50'],
  ['12,34,567.00', '1234567.00'],
  ['1.234.567', '1234567'],
  ['1 234,567', '1234.567'],
  ["1'234.50", '1234.50'],
  ['1.234', '1.234', '1234'],
  ['0,125', '0.125'],
  ['0.125', '0.125'],
  ['1234,567', '1234.567'],
  ['1.234,–', '1234.'],
  ['kr.12,50', '12.50'],
  ['USD12.50', '12.50'],
  ['−$5', '-5'],
  ['e-mail 5', '5'],
  ['1.2.3', null],
  ['1,5.2', null],
  ['3 of 5', null],
  ['12 50', null],
  ['.', null],
])('reads %j as %j', (text, plain, commas = plain) => {
  expect([plainNumber(text, false), plainNumber(text, true)]).toEqual([plain, commas])
})
