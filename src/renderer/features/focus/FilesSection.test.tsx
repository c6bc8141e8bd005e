import * as platform from '@platform'
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { randomId } from '@/lib/randomId'
import { readJson } from '@/lib/storage'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { FilesSection } from './FilesSection'
import { SETTINGS_KEY } from './settings'

test('the first files are turned on as the sound, and later ones leave the sound as it is', async () => {
  let picked = [{ id: 'rain', name: 'Rain.ogg' }]
  vi.spyOn(platform, 'mediaLibrary', 'get').mockReturnValue({
    pick: () => Promise.resolve(picked),
    verify: (ids) => Promise.resolve(ids),
  } as typeof platform.mediaLibrary)
  const page = aPage(randomId('p'), 'focus')
  const { user } = renderInWorkspace(<FilesSection page={page} space={aSpace('s', 'Home', [page])} />)
  const stored = () => readJson(SETTINGS_KEY(page.id)) as { sound: string }
  await user.click(screen.getByRole('button', { name: 'Add files' }))
  await screen.findByText('Rain.ogg')
  expect(stored().sound).toBe('library')

  localStorage.setItem(SETTINGS_KEY(page.id), JSON.stringify({ ...stored(), sound: 'none' }))
  dispatchEvent(new StorageEvent('storage', { key: SETTINGS_KEY(page.id) }))
  picked = [{ id: 'sea', name: 'Sea.ogg' }]
  await user.click(screen.getByRole('button', { name: 'Add files' }))
  await screen.findByText('Sea.ogg')
  expect(stored().sound).toBe('none')
})
