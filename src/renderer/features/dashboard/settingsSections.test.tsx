import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { randomId } from '@/lib/randomId'
import { readStoredSettings } from '@/lib/settings/pageSettings'
import { heldServer } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { load, SETTINGS_KEY } from './settings'
import { DASHBOARD_SETTINGS_SECTIONS } from './settingsSections'

/** Renders all settings sections of a dashboard whose goals widget shows one chosen goal. */
function open() {
  heldServer('/api/pages/', 'pages')
  const page = aPage(randomId('d'), 'dashboard')
  const key = SETTINGS_KEY(page.id)
  const widgets = [
    { id: 'g', kind: 'goals', view: 'goal', option: 'run', pageId: 'gone' },
    { id: 't', kind: 'tasks' },
  ]
  localStorage.setItem(key, JSON.stringify({ widgets, period: 'all' }))
  const space = aSpace('s', 'Home', [page, aPage('1', 'goals', { name: 'Plans' }), aPage('2', 'tasks')])
  const sections = DASHBOARD_SETTINGS_SECTIONS.map(({ id, Component }) => (
    <Component key={id} page={page} space={space} />
  ))
  const { user } = renderInWorkspace(sections, { spaces: [space] })
  return { user, stored: () => readStoredSettings(key, load) }
}
const button = (name: string) => screen.getByRole('button', { name })

test('widgets can be added up to six, moved, removed, and switched to another view', async () => {
  const { user, stored } = open()
  expect(button('Page for Goals, Pick a page')).toBeVisible()
  await user.click(button('View of Goals, Single goal'))
  await user.click(button('Status'))
  expect(stored().widgets[0]).toMatchObject({ view: 'status', option: null, pageId: 'gone' })

  await user.click(button('Reorder Goals'))
  await user.click(button('Move down'))
  await user.keyboard('{Escape}')
  for (const name of ['Notes', 'Budget', 'Focus', 'Habits', 'Reading']) await user.click(button(name))
  const kinds = () => stored().widgets.map(({ kind }) => kind)
  expect(kinds()).toEqual(['tasks', 'goals', 'notes', 'budget', 'focus', 'habits'])
  expect(screen.getByText('no notes page')).toBeVisible()
  await user.click(button('Remove the Notes widget'))
  await user.click(button('Reading'))
  expect(kinds()).toEqual(['tasks', 'goals', 'budget', 'focus', 'habits', 'bookshelf'])
})

test('statistics blocks can be switched off, and a reset restores the defaults', async () => {
  const { user, stored } = open()
  await user.click(screen.getByRole('switch', { name: 'Show Tasks statistics' }))
  expect(stored().stats).toEqual({ tasks: { on: false } })
  expect(screen.getByRole('switch', { name: 'Show Finance statistics' })).toBeDisabled()
  expect(screen.getByText('No finance page exists to measure.')).toBeVisible()

  await user.click(button('Reset page settings'))
  await user.click(button('Reset'))
  expect(stored()).toEqual(load(null))
})
