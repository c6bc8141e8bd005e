import { expect, it, vi } from 'vitest'
import type { MenuItem } from '@/lib/menu'
import { aPage, aSpace, renderInWorkspace } from '../../../test/renderer/render'
import { keepItems, PAGE_NAVIGATION_ACTIONS, usePageActions, useSpaceActions } from './pageActions'
import type { PageActionOptions, SpaceActionOptions } from './pageActions'

const one = aSpace('s1', 'Home', [aPage('1', 'tasks')])
const two = aSpace('s2', 'Studio', [], { favorite: true })

/** A menu as text: "|" stands for a separator, "(…)" for a submenu, "-" for a disabled entry. */
const menuText = (items: readonly (MenuItem | false | null | undefined)[]): string =>
  items
    .map((item) => {
      if (!item) return ''
      const inner = item.items ? `(${menuText(item.items)})` : ''
      return `${item.separatorBefore ? '| ' : ''}${item.disabled ? '-' : ''}${item.id}${inner}`
    })
    .join(' ')

function menuOf(useMenu: () => () => MenuItem[], spaces = [one, two]): MenuItem[] {
  let items: MenuItem[] = []
  function Menu() {
    const build = useMenu()
    return <p ref={() => void (items = build())} />
  }
  renderInWorkspace(<Menu />, { spaces })
  return items
}

const act = vi.fn()

it.each<[string, PageActionOptions, string]>([
  ['without options', {}, 'open open-new | duplicate favorite move(move-s2) | delete'],
  [
    'with all options',
    { onRename: act, onChangeIcon: act },
    'open open-new | rename icon duplicate favorite move(move-s2) | delete',
  ],
  [
    'without renaming',
    { onChangeIcon: act },
    'open open-new | icon duplicate favorite move(move-s2) | delete',
  ],
])("a page's menu %s has the right items", (_, options, expected) => {
  expect(menuText(menuOf(() => usePageActions('1', options)))).toBe(expected)
})

it.each<[string, SpaceActionOptions, string]>([
  ['without options', {}, '| favorite | delete'],
  ['with all options', { onNewPage: act, onRename: act }, 'new-page | rename favorite | delete'],
])("a space's menu %s has the right items", (_, options, expected) => {
  expect(menuText(menuOf(() => useSpaceActions('s1', options)))).toBe(expected)
})

it('with only one space, its pages cannot be moved and it cannot be deleted', () => {
  expect(menuText(menuOf(() => usePageActions('1'), [one]))).not.toContain('move')
  expect(menuText(menuOf(() => useSpaceActions('s1'), [one]))).toContain('-delete')
  expect(menuOf(() => usePageActions('gone'))).toEqual([])
})

it('keeps the order of the items, without a separator at the top', () => {
  const menu = menuOf(() => usePageActions('1', { onRename: act }))
  expect(menuText(keepItems(menu, [...PAGE_NAVIGATION_ACTIONS].reverse()))).toBe('open open-new')
  expect(menuText(keepItems([null, ...menu], ['delete', 'rename']))).toBe('rename | delete')
  expect(keepItems(undefined, ['open'])).toEqual([])
})
