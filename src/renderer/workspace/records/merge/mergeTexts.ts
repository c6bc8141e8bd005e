import { findTextChange } from '@/lib/findTextChange'
import { sharedWords } from './sharedWords'

/** Some scripts have no spaces between words. There, every letter counts as a word. */
const UNSPACED_SCRIPTS = String.raw`[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}\p{sc=Laoo}\p{sc=Khmr}\p{sc=Mymr}]`
const WORD = new RegExp(`${UNSPACED_SCRIPTS}|(?:(?!${UNSPACED_SCRIPTS})[\\p{L}\\p{M}\\p{N}])+`, 'gu')
const wordsOf = (text: string) => Array.from(text.matchAll(WORD), ({ 0: word, index }) => ({ word, index }))

/**
 * Merges two changes of the text `before`: `own`, and `now`, which somebody else has written. Where they have different
 * words in the same place, both stay or, without `adds`, only those in `now`.
 */
export function mergeTexts(now: string, before: string, own: string, adds = true): string {
  if (now === before || now === own) return own
  if (own === before) return now
  const [nowWords, words, ownWords] = [wordsOf(now), wordsOf(before), wordsOf(own)]
  const [inNow, inOwn] = [nowWords, ownWords].map((others) => sharedWords(words, others))
  let merged = ''
  let [x, from, y] = [0, 0, 0]
  const mergeUntil = (toX = now.length, to = before.length, toY = own.length, word = '') => {
    merged += mergeWords(now.slice(x, toX), before.slice(from, to), own.slice(y, toY), adds) + word
    ;[x, from, y] = [toX + word.length, to + word.length, toY + word.length]
  }
  words.forEach(({ word, index }, wordIndex) => {
    const [toX, toY] = [nowWords[inNow?.get(wordIndex) ?? -1], ownWords[inOwn?.get(wordIndex) ?? -1]]
    if (toX && toY) mergeUntil(toX.index, index, toY.index, word)
  })
  mergeUntil()
  return merged
}

const hasLetter = (text = '') => /[\p{L}\p{N}]/u.test(text)
/** Whether a position in a text is inside a word. */
const isInside = (text: string, at: number) => hasLetter(text[at - 1]) && hasLetter(text[at])

const onlyWords = (text: string) => ` ${Array.from(text.matchAll(WORD)).join(' ')} `

/** Merges the texts between two words that neither side has changed. */
function mergeWords(now: string, before: string, own: string, adds: boolean): string {
  if (now === before || now === own) return own
  if (own === before) return now
  const mine = { ...findTextChange(before, own), whole: own }
  const theirs = { ...findTextChange(before, now), whole: now }
  const isSame = mine.start === theirs.start
  // If letters are only missing in the other text, they may not have arrived there yet.
  if (mine.text && (!theirs.text || (isSame && mine.text.startsWith(theirs.text)))) return own
  if (isSame && theirs.text.startsWith(mine.text)) return now
  // When a change is sent again after a lost response, its words are in the text already, beside those of others.
  const [nowWords, beforeWords] = [onlyWords(now), onlyWords(before)]
  const isAdded = (words: string) => nowWords.includes(words) && !beforeWords.includes(words)
  if (isAdded(onlyWords(own)) || isAdded(onlyWords(mine.text))) return now

  const [first, last] = theirs.end <= mine.start ? [theirs, mine] : [mine, theirs]
  const isAside = first.end <= last.start
  const meet = first.end === last.start && /\S$/.test(first.text) && hasLetter(last.text[0])
  const isOneWord = isInside(first.whole, first.start + first.text.length) || isInside(last.whole, last.start)
  const areNew = first.start === first.end && last.start === last.end
  if (isAside && !meet && (areNew || !isOneWord))
    return (
      before.slice(0, first.start) +
      first.text +
      before.slice(first.end, last.start) +
      last.text +
      before.slice(last.end)
    )
  if (!adds || !mine.text) return now
  return now.trimEnd() + (/\n/.test(now + own) ? '\n' : ' ') + own.trimStart()
}
