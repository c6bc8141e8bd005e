/*
 * Clicks through every pressable or checkable choice in the settings of each page type and checks
 * that it was stored. After each click, a storage event makes the settings load again, so a choice
 * kept only in memory would jump back.
 */
import { act } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { pageSettingsKey } from '@/lib/settings/pageSettings'
import { PAGE_TYPES } from '@/workspace/pageTypes'
import { aPage, aSpace, renderPage } from '../../../test/renderer/render'
import { featureOf } from './features'

test.each(PAGE_TYPES)('every choice in the settings of $label pages survives a restart', async ({ id }) => {
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json([])))
  const page = aPage('p', id)
  const space = aSpace('s', 'Home', [page])
  const sections = (await featureOf(id)?.settings?.()) ?? []
  const { container, user } = renderPage(
    sections.map(({ id, Component }) => <Component key={id} page={page} space={space} />),
    { spaces: [space] },
  )
  // Queried anew each time, because a click may replace elements or change their state.
  const choices = () => [...container.querySelectorAll('[aria-pressed], [aria-checked]')]
  const state = () =>
    choices().map(({ ariaLabel, textContent, attributes }) => [
      ariaLabel || textContent,
      (attributes.getNamedItem('aria-pressed') ?? attributes.getNamedItem('aria-checked'))?.value,
    ])
  for (const index of choices().keys()) {
    await user.click(choices()[index] as Element)
    // Taken after the click, so it holds the new choice and not the former one.
    const before = state()
    // Reads the settings again from local storage.
    act(() => void dispatchEvent(new StorageEvent('storage', { key: pageSettingsKey(id, page.id) })))
    expect(state()).toEqual(before)
  }
})
