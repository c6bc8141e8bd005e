/*
 * Checks what is written for a draft when the stored text stayed the same or changed under it.
 */
import { expect, test } from 'vitest'
import { joinDraft } from './joinDraft'

// The columns are over, text, stored and joined. With “Pack”, both additions start at index 4 but
// differ, so the stored one stays and the typed one follows.
test.each([
  ['nobody else writes', 'Blue', 'Blue or green', 'Blue', 'Blue or green'],
  ['another window writes elsewhere in the text', 'Blue', 'Blue or green', 'Dark Blue', 'Dark Blue or green'],
  ['another window writes anew', 'Blue', 'Blue or green', 'Red', 'Red or green'],
  ['both add at the end', 'Pack', 'Pack socks', 'Pack a hat', 'Pack a hat socks'],
  [
    'another window goes on with the same words',
    '',
    'Two pairs of ',
    'Two pairs of socks',
    'Two pairs of socks',
  ],
  [
    'what was typed before is refused',
    'Lisbon in May',
    'Lisbon in May or June',
    'Lisbon',
    'Lisbon in May or June',
  ],
])('a draft is joined when %s', (_, over, text, stored, joined) => {
  expect(joinDraft(stored, { text, over })).toBe(joined)
})
