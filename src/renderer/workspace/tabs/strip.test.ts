/*
 * Checks the functions of the strip on strips written as text. `read` turns a text into a `Strip`,
 * a case changes it, and the result is turned back into text and compared with the expected one.
 * The first table compares ids, order, paths and the active tab through `write`. The second one
 * compares the history of the active tab, which `write` leaves out. Two longer tests follow a tab
 * through several steps, where the outcome depends on what the tab still remembers.
 */
import { describe, expect, it } from 'vitest'
import * as strips from './strip'
import type { Strip, Tab } from './strip'

/**
 * Tabs as text: "a:/ *b:/p/1" are two tabs, the second one active. A history follows the id in brackets, with its
 * current place marked, and the opener after "<".
 */
function read(text: string): Strip {
  // Words are split at single spaces, so neither a path nor a history may contain one.
  const tabs = text.split(' ').map((word): Tab => {
    // For "*b[/a,/b!]:/b<a" the groups are the id "b", the history "/a,/b!", the path "/b" and the
    // opener "a". The star is skipped here and read from the whole text below.
    const [, id = '', history, path = '/', openerId] =
      /^\*?(\w+)(?:\[(.*)\])?:([^<]*)(?:<(\w+))?$/.exec(word) ?? []
    // Without brackets, the history consists of the path alone. With brackets, the path after the
    // colon must repeat the marked entry, since nothing here compares the two.
    const paths = history?.split(',') ?? [path]
    // This is -1 when no entry is marked, which `Math.max` below turns into the first place.
    const marked = paths.findIndex((entry) => entry.endsWith('!'))
    return {
      id,
      path,
      pageId: strips.pageIdFromPath(path),
      history: paths.map((entry) => entry.replace('!', '')),
      historyIndex: Math.max(marked, 0),
      ...(openerId && { openerId, openedPath: path }),
    }
  })
  const active = /\*(\w+)/.exec(text)?.[1] ?? ''
  return { tabs, activeId: active }
}

/** New tabs have random ids; here they are called "new". */
function write({ tabs, activeId }: Strip): string {
  // An id counts as new when it is longer than one character, so the tabs in the texts need ids of
  // a single character.
  return tabs
    .map((tab) => `${tab.id === activeId ? '*' : ''}${tab.id.length > 1 ? 'new' : tab.id}:${tab.path}`)
    .join(' ')
}

type Case = [what: string, before: string, change: (strip: Strip) => Strip, after: string]

/**
 * As many tabs as `MAX_TABS` allows. A page that asks for a seventh is shown in the active tab "a"
 * instead, while `openHome` leaves the strip as it is.
 */
const SIX = '*a:/ b:/p/1 c:/p/2 d:/p/3 e:/p/4 f:/p/5'

describe('the strip', () => {
  it.each<Case>([
    [
      'shows a page in the active tab',
      '*a:/ b:/p/1',
      (s) => strips.openPage(s, '/p/2', false),
      '*a:/p/2 b:/p/1',
    ],
    [
      'goes to the tab that shows the page already',
      '*a:/ b:/p/1',
      (s) => strips.openPage(s, '/p/1', false),
      'a:/ *b:/p/1',
    ],
    [
      'opens a second tab for a page',
      '*a:/ b:/p/1',
      (s) => strips.openPage(s, '/p/1', true),
      'a:/ b:/p/1 *new:/p/1',
    ],
    [
      'opens no tab for a path that another one shows',
      '*a:/ b:/p/1',
      (s) => strips.openPath(s, '/p/1', { newTab: true }),
      'a:/ *b:/p/1',
    ],
    ['opens no seventh tab', SIX, (s) => strips.openPage(s, '/p/9', true), SIX.replace('a:/', 'a:/p/9')],
    ['opens no seventh tab at home', SIX, strips.openHome, SIX],
    [
      'closes a table when another tab shows its page',
      'a:/p/1 *b:/p/1/table',
      (s) => strips.openPath(s, '/p/1', { closeCurrent: true }),
      '*a:/p/1',
    ],
    [
      'shows the page in the active tab when no other one does',
      'a:/ *b:/p/1/table',
      (s) => strips.openPath(s, '/p/1', { closeCurrent: true }),
      'a:/ *b:/p/1',
    ],
    ['closes the only tab', '*a:/p/1', (s) => strips.closeTab(s, 'a'), '*new:/'],
    ['closes the middle tab', 'a:/ *b:/p/1 c:/p/2', (s) => strips.closeTab(s, 'b'), 'a:/ *c:/p/2'],
    ['closes the last tab', 'a:/ b:/p/1 *c:/p/2', (s) => strips.closeTab(s, 'c'), 'a:/ *b:/p/1'],
    ['closes another tab', 'a:/ *b:/p/1 c:/p/2', (s) => strips.closeTab(s, 'a'), '*b:/p/1 c:/p/2'],
    [
      'moves a tab past the end',
      '*a:/ b:/p/1 c:/p/2',
      (s) => strips.moveTab(s, 'a', 99),
      'b:/p/1 c:/p/2 *a:/',
    ],
    [
      'moves a tab before the start',
      '*a:/ b:/p/1 c:/p/2',
      (s) => strips.moveTab(s, 'c', -3),
      'c:/p/2 *a:/ b:/p/1',
    ],
    [
      'ignores unknown tabs',
      '*a:/ b:/p/1',
      (s) => strips.activate(strips.moveTab(s, 'x', 0), 'x'),
      '*a:/ b:/p/1',
    ],
    ['goes back to the opener', 'a:/ *b:/p/1<a c:/p/2', strips.goBack, '*a:/ c:/p/2'],
    ['does not go back to an opener that was closed', 'c:/p/2 *b:/p/1<a', strips.goBack, 'c:/p/2 *b:/p/1'],
    [
      'updates the path of an item that got another id in every tab',
      '*a:/p/1/n/t b[/p/1/n/t,/p/2!]:/p/2',
      (s) => strips.goBack({ ...strips.movePath(s, '/p/1/n/t', '/p/1/n/s'), activeId: 'b' }),
      'a:/p/1/n/s *b:/p/1/n/s',
    ],
    [
      'does not change the path of new items in other tabs',
      'a:/p/1/n/new *b:/p/1/n/new',
      (s) => strips.movePath(s, '/p/1/n/new', '/p/1/n/t', 'a'),
      'a:/p/1/n/t *b:/p/1/n/new',
    ],
  ])('%s', (_, before, change, after) => {
    // Openers and histories are not part of the text. Cases that concern them therefore end with
    // `goBack`, which makes them visible in the paths.
    expect(write(change(read(before)))).toBe(after)
  })

  it('returns to the opener only from the path that the tab was opened with, even after it has shown another one', () => {
    const opened = read('a:/ *b:/p/1<a')
    // The history of "b" is now "/p/1,/p/2!". Its path differs from `openedPath`, so the next step
    // back stays within the tab.
    const further = strips.showHere(opened, '/p/2')
    const back = strips.goBack(further)
    expect(write(back)).toBe('a:/ *b:/p/1')
    // At "/p/1" again, "b" shows the path it was opened with, so going back closes it and
    // activates "a".
    expect(write(strips.goBack(back))).toBe('*a:/')
  })

  it('remembers the first path of a new item as long as the tab shows the item', () => {
    // `movePath` renames the entry in the history as well as the path, and keeps "/p/1/n/new" as
    // `formerPath`.
    const stored = strips.movePath(read('*a[/p/1,/p/1/n/new!]:/p/1/n/new'), '/p/1/n/new', '/p/1/n/t')
    const formerPathOf = (strip: Strip) => strips.activeTab(strip).formerPath
    // Showing the same path again is no change of path, so `formerPath` has to survive it.
    expect(formerPathOf(strips.showHere(stored, '/p/1/n/t'))).toBe('/p/1/n/new')
    // Otherwise the next page would open with the scroll position of the item.
    expect([strips.showHere(stored, '/p/2'), strips.goBack(stored)].map(formerPathOf)).toEqual([
      undefined,
      undefined,
    ])
  })
})

// Here the expected text is the history of the active tab, with "!" after its current entry. When
// a redirect leads to a neighbouring entry, the two become one: "/a,/b!,/c" redirected to "/a"
// gives "/a!,/c".
describe('histories', () => {
  const show = (path: string) => (strip: Strip) => strips.showHere(strip, path)
  it.each<Case>([
    ['drop the entries ahead of a new path', '*a[/a,/b!,/c]:/b', show('/d'), '/a,/b,/d!'],
    ['move back to the entry before', '*a[/a,/b,/c!]:/c', show('/b'), '/a,/b!,/c'],
    ['move forward to the entry ahead', '*a[/a,/b!,/c]:/b', show('/c'), '/a,/b,/c!'],
    ['do not repeat the current entry', '*a[/a,/b!]:/b', show('/b'), '/a,/b!'],
    ['go back', '*a[/a,/b!]:/b', strips.goBack, '/a!,/b'],
    [
      'replace a path that was redirected',
      '*a[/a,/b!,/c]:/b',
      (s) => strips.replaceHere(s, '/d'),
      '/a,/d!,/c',
    ],
    [
      'do not repeat the entry before when a path is redirected to it',
      '*a[/a,/b!,/c]:/b',
      (s) => strips.replaceHere(s, '/a'),
      '/a!,/c',
    ],
    [
      'do not repeat the entry ahead either',
      '*a[/a,/b!,/c]:/b',
      (s) => strips.replaceHere(s, '/c'),
      '/a,/c!',
    ],
    ['stop at the first entry', '*a[/a!,/b]:/a', strips.goBack, '/a!,/b'],
    ['go forward', '*a[/a!,/b]:/a', strips.goForward, '/a,/b!'],
    ['stop at the last entry', '*a[/a,/b!]:/b', strips.goForward, '/a,/b!'],
  ])('%s', (_, before, change, after) => {
    const strip = change(read(before))
    const { history, historyIndex, path } = strips.activeTab(strip)
    expect(history.map((entry, index) => (index === historyIndex ? `${entry}!` : entry)).join()).toBe(after)
    // The path is stored apart from the history, so a function that updates just one of them would
    // pass the comparison above.
    expect(history[historyIndex]).toBe(path)
  })
})
