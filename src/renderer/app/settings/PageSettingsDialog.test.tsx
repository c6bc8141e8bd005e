import { act, screen, waitFor } from '@testing-library/react'
import { beforeAll, expect, test } from 'vitest'
import { usePageSettingsDialog, type PageSettingsDialogControls } from '@/workspace/settingsDialogs'
import { spacesKey } from '@/workspace/spaces/operations'
import { settle } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { PageSettingsDialogProvider } from './PageSettingsDialogProvider'

let controls: PageSettingsDialogControls

function Opener() {
  const current = usePageSettingsDialog()
  return (
    <div
      ref={() => {
        controls = current
      }}
    />
  )
}

const space = aSpace('s', 'Home', [aPage('t', 'tasks', { name: 'Paint' }), aPage('x', 'unknown')])

function draw(spaces = [space]) {
  const opener = (
    <PageSettingsDialogProvider>
      <Opener />
    </PageSettingsDialogProvider>
  )
  return renderInWorkspace(opener, { spaces })
}

// Fetched when it is first needed, which takes its time here.
beforeAll(() => Promise.all([import('./PageSettingsDialog'), import('@/features/tasks/settingsSections')]))

const open = (pageId: string, section?: string) =>
  act(async () => {
    const opened = controls.openPageSettings(pageId, section)
    await settle()
    return opened
  })
const dialog = () => screen.findByRole('dialog', { name: 'Home / Paint — Page settings' })

test('a page opens its settings at the section asked for, or at the first one', async () => {
  const { user } = draw()
  await open('t', 'behaviour')
  await dialog()
  expect(screen.getByRole('heading', { name: 'Behaviour' })).toBeVisible()
  await open('t', 'nowhere')
  expect(screen.getByRole('heading', { name: 'Tags' })).toBeVisible()
  await user.click(screen.getByRole('button', { name: 'New tasks' }))
  expect(screen.getByRole('heading', { name: 'New tasks' })).toBeVisible()
  await user.click(screen.getByRole('button', { name: 'Close settings' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
})

test('a tag that is half typed waits while another section is shown, and for its own page', async () => {
  const other = aPage('u', 'tasks', { name: 'Garden' })
  const { user } = draw([space, aSpace('r', 'Away', [other])])
  const field = () => screen.getByRole('textbox', { name: 'New tag name' })
  await open('t')
  await user.type(field(), 'Gar')
  await user.click(screen.getByRole('button', { name: 'New tasks' }))
  await user.click(screen.getByRole('button', { name: 'Tags' }))
  expect(field()).toHaveValue('Gar')
  await user.click(screen.getByRole('button', { name: 'Close settings' }))
  await open('u')
  expect(field()).toHaveValue('')
  await open('t')
  expect(field()).toHaveValue('Gar')
})

test('nothing opens without a page or for a type without settings', async () => {
  draw()
  expect(controls.openPageSettings('')).toBe(false)
  await open('x')
  expect(screen.queryByRole('dialog')).toBeNull()
})

test('a page that has not arrived yet opens its settings when it has', async () => {
  const { queries } = draw([])
  await open('t')
  expect(screen.queryByRole('dialog')).toBeNull()
  act(() => void queries.setQueryData(spacesKey, [space]))
  await dialog()
})
