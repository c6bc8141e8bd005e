/*
 * Tests the page settings dialog through its provider, the way a screen would open it.
 * `renderProvider` mounts an Opener that copies the context's controls into a module variable,
 * `open` calls them and waits for the result, and the assertions then read the rendered dialog. A
 * test must therefore render before it opens.
 */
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
        // Runs when React attaches the div, so the variable is set once `renderProvider` has
        // returned.
        controls = current
      }}
    />
  )
}

/**
 * Page x has a type without settings, for the test that expects no dialog.
 */
const space = aSpace('s', 'Home', [aPage('t', 'tasks', { name: 'Paint' }), aPage('x', 'unknown')])

/**
 * An empty list stands for spaces that have not loaded yet.
 */
function renderProvider(spaces = [space]) {
  const opener = (
    <PageSettingsDialogProvider>
      <Opener />
    </PageSettingsDialogProvider>
  )
  return renderInWorkspace(opener, { spaces })
}

// Loads the code in advance, since that can take longer than a test waits.
beforeAll(() => Promise.all([import('./PageSettingsDialog'), import('@/features/tasks/settingsSections')]))

const open = (pageId: string, section?: string) =>
  act(async () => {
    const opened = controls.openPageSettings(pageId, section)
    await settle()
    return opened
  })
/**
 * The name joins the eyebrow and the rail title: “Home / Paint”, a dash, “Page settings”.
 */
const dialog = () => screen.findByRole('dialog', { name: 'Home / Paint — Page settings' })

test('opens the settings at the requested section, or else at the first one', async () => {
  const { user } = renderProvider()
  await open('t', 'behaviour')
  await dialog()
  expect(screen.getByRole('heading', { name: 'Behaviour' })).toBeVisible()
  // No section has this id, so the shell falls back to the first one, Tags.
  await open('t', 'nowhere')
  expect(screen.getByRole('heading', { name: 'Tags' })).toBeVisible()
  await user.click(screen.getByRole('button', { name: 'New tasks' }))
  expect(screen.getByRole('heading', { name: 'New tasks' })).toBeVisible()
  await user.click(screen.getByRole('button', { name: 'Close settings' }))
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
})

test('keeps a half-typed tag while another section is open, separately for each page', async () => {
  const other = aPage('u', 'tasks', { name: 'Garden' })
  const { user } = renderProvider([space, aSpace('r', 'Away', [other])])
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

test('opens nothing without a page, or for a type without settings', async () => {
  renderProvider()
  // An empty id is refused before any state changes, so this call needs no `act`.
  expect(controls.openPageSettings('')).toBe(false)
  await open('x')
  expect(screen.queryByRole('dialog')).toBeNull()
})

test('opens the settings of a page that is still loading as soon as it has loaded', async () => {
  const { queries } = renderProvider([])
  await open('t')
  expect(screen.queryByRole('dialog')).toBeNull()
  // The provider has kept the target since `open`, so the arrival of the space is enough to show
  // the dialog.
  act(() => void queries.setQueryData(spacesKey, [space]))
  await dialog()
})
