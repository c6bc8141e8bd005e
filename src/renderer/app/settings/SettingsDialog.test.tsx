/*
 * Tests the app settings from the outside: the dialog is opened by buttons, used like a person
 * would, and checked through the screen, the stored settings and the calls to a mocked server.
 * Later tests call the helpers behind single sections directly, without rendering: resetting
 * pages, formatting sizes and listing start pages. Names typed here start from the account of
 * `nora`, whose first name is Nora.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, it, test, vi } from 'vitest'
import { tasks } from '@/features/tasks/data'
import { api, ApiError } from '@/lib/server/api'
import { getSettings } from '@/lib/settings/appSettings'
import { ThemeProvider } from '@/lib/settings/theme'
import { useSettingsDialog } from '@/workspace/settingsDialogs'
import { aPage, aSpace, nora, renderInWorkspace } from '../../../../test/renderer/render'
import { resumeNames } from './accountNames'
import { resetAllPages } from './resetAllPages'
import { startOptions } from './sections/startOptions'
import { SettingsDialogProvider } from './SettingsDialogProvider'
import { formatBytes } from './storageUse'

/**
 * Without a section, the button is simply called “Open”, since the space at the end doesn't count
 * in its accessible name.
 */
function Opener({ section }: { section?: string }) {
  const { openSettings } = useSettingsDialog()
  return (
    <button type="button" onClick={() => openSettings(section)}>
      Open {section}
    </button>
  )
}
/**
 * The page has the id 1, which the tests below expect in the stored settings.
 */
const open = () =>
  renderInWorkspace(
    <ThemeProvider>
      <SettingsDialogProvider>
        <Opener />
        <Opener section="general" />
        <Opener section="nowhere" />
      </SettingsDialogProvider>
    </ThemeProvider>,
    { spaces: [aSpace('s1', 'Home', [aPage('1', 'tasks', { name: 'Chores' })])] },
  )
const button = (name: string) => screen.getByRole('button', { name })
/** The first heading is the title of the dialog. */
const heading = () => screen.getAllByRole('heading', { level: 2 })[1]?.textContent

it('opens at the section that was open last, unless another one is requested', async () => {
  const { user } = open()
  await user.click(button('Open'))
  expect(heading()).toBe('Profile')
  // The shell moves the focus to the active section in the list, not to the first control of the
  // dialog.
  expect(button('Profile')).toHaveFocus()
  await user.click(button('Appearance'))
  await user.click(button('Close settings'))
  expect(screen.queryByRole('dialog')).not.toBeInTheDocument()
  // An unknown section changes nothing, so Appearance, chosen before closing, is still active.
  await user.click(button('Open nowhere'))
  expect(heading()).toBe('Appearance')
  await user.keyboard('{Escape}')
  await user.click(button('Open general'))
  expect(heading()).toBe('General')
})

it('saves a name on blur and when the dialog closes, and says when that has failed', async () => {
  // Only the first request fails. Later ones answer with the account and the new names merged into
  // it.
  const patch = vi.spyOn(api, 'patch').mockRejectedValueOnce(new Error('refused'))
  patch.mockImplementation((_, names) => Promise.resolve({ ...nora, ...(names as object) }))
  const { user } = open()
  await user.click(button('Open'))
  const field = () => screen.getByRole('textbox', { name: 'First name' })
  // A space at the end is no change once trimmed, so nothing is sent. It stays in the field, which
  // is why the next name is “Nora !”.
  await user.type(field(), ' {Enter}')
  expect(patch).not.toHaveBeenCalled()

  await user.type(field(), '!{Enter}')
  expect(await screen.findByText('That did not save. Try again.')).toBeInTheDocument()
  // Focusing and leaving the field is enough to send the failed name again, without typing.
  await user.click(field())
  await user.tab()
  await waitFor(() => expect(screen.queryByText('That did not save. Try again.')).not.toBeInTheDocument())
  await user.type(field(), '?')
  await user.keyboard('{Escape}')
  expect(screen.queryByRole('dialog')).not.toBeInTheDocument()
  // The three calls are the refused one, its repetition on blur, and the one made when Escape
  // closes the dialog.
  expect(patch.mock.calls.map(([, names]) => names)).toEqual([
    { first_name: 'Nora !' },
    { first_name: 'Nora !' },
    { first_name: 'Nora !?' },
  ])
})

it('sends a name at the next start if the window closes while it is being typed', async () => {
  // `fetch` rejects with a TypeError when a connection breaks, so this is a change without a
  // response, not a refusal by the server.
  const patch = vi.spyOn(api, 'patch').mockRejectedValueOnce(new TypeError('cut off'))
  const { user } = open()
  await user.click(button('Open'))
  await user.type(screen.getByRole('textbox', { name: 'First name' }), '!')
  dispatchEvent(new Event('pagehide'))
  await user.tab()
  await waitFor(() => expect(patch).toHaveBeenCalledOnce())
  dispatchEvent(new Event('pageshow'))
  // Stands for the next start: the name left in the outbox is sent a second time, unchanged.
  await resumeNames()
  await waitFor(() => expect(patch).toHaveBeenCalledTimes(2))
  expect(patch).toHaveBeenLastCalledWith('/api/auth/me/', { first_name: 'Nora!' })
})

it('saves a choice at once', async () => {
  // Keeps the list of time zones short and independent of the system that runs the test.
  vi.spyOn(Intl, 'supportedValuesOf').mockReturnValue(['Europe/Lisbon', 'Europe/London'])
  const { user } = open()
  await user.click(button('Open general'))
  await user.click(button('ISO'))
  expect(screen.getByText('Date format: 2026-03-09')).toBeInTheDocument()
  await user.click(button('Open on, Home'))
  await user.click(button('Home / Chores Tasks'))
  await user.click(screen.getByRole('button', { name: /^Time zone, Automatic/ }))
  await user.keyboard('lisbon')
  await user.click(button('Europe/Lisbon'))
  expect(getSettings()).toMatchObject({ dateFormat: 'iso', startupView: '1', timeZone: 'Europe/Lisbon' })
  await user.click(button('Notifications'))
  await user.click(screen.getByRole('switch', { name: 'Notify me' }))
  // Turning off all notifications disables the switch for tasks but keeps its stored value, so
  // `taskReminders` is still true below.
  expect(screen.getByRole('switch', { name: 'Tasks' })).toBeDisabled()
  expect(getSettings()).toMatchObject({ notifications: false, taskReminders: true })
})

it('requests a link that confirms a new address, and says where to find it', async () => {
  const post = vi.spyOn(api, 'post').mockResolvedValue({ sent: true, detail: 'It lies in a folder.' })
  // The first request is refused with a field error, and those after it succeed.
  post.mockRejectedValueOnce(new ApiError(400, { new_email: ['Another account has this address already.'] }))
  const { user } = open()
  await user.click(button('Open'))
  await user.click(button('Account'))
  await user.click(button('Change'))
  // The current address is not sent.
  await user.keyboard('{Enter}')
  expect(post).not.toHaveBeenCalled()
  // The spaces around the address are trimmed before it is sent, as the bodies below show.
  await user.keyboard(' ben@example.com {Enter}')
  expect(await screen.findByRole('alert')).toHaveTextContent('Another account has this address already.')
  // A double click, with no render in between.
  const link = button('Send link')
  for (let click = 0; click < 2; click++) fireEvent.click(link)
  const notice =
    'Check nora@example.com for a link to confirm the change to ben@example.com. It lies in a folder.'
  expect(await screen.findByText(notice)).toBeInTheDocument()
  // Two calls in all: the one that was refused and a single one for both clicks.
  expect(post.mock.calls.map(([, body]) => body)).toEqual(Array(2).fill({ new_email: 'ben@example.com' }))
})

it('restores everything that focus mode hides, and exempts pages from it', async () => {
  const { user } = open()
  await user.click(button('Open'))
  await user.click(button('Focus mode'))
  // Uses a query that may find nothing, since the button exists only while something is hidden.
  const restore = () => screen.queryByRole('button', { name: 'Restore all five' })
  expect(restore()).not.toBeInTheDocument()
  await user.click(screen.getByRole('switch', { name: 'Editing' }))
  await user.click(button('Restore all five'))
  expect(screen.getByRole('switch', { name: 'Editing' })).toBeChecked()
  expect(restore()).not.toBeInTheDocument()
  await user.click(screen.getByRole('switch', { name: 'Exempt Chores from focus mode' }))
  // The exceptions are stored as a JSON list of page ids.
  expect(localStorage.getItem('nuvra:focus-exceptions')).toBe('["1"]')
})

it('resets every page with rows, even after one of them has failed', async () => {
  // Keeps the expected error out of the test output and records it for the last assertion.
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const reset = vi.spyOn(tasks, 'reset').mockRejectedValueOnce(new Error('no')).mockResolvedValue()
  // The pages get the ids 1, 2 and 3. The dashboard, page 2, has no rows to reset, so only 1 and 3
  // are expected below.
  const pages = ['tasks', 'dashboard', 'tasks'].map((type, index) => aPage(String(index + 1), type))
  expect(await resetAllPages(pages, true)).toBe(1)
  expect(reset.mock.calls).toEqual([
    ['1', true],
    ['3', true],
  ])
  expect(log.mock.calls.map(([text]) => text as string)).toEqual(['Could not reset tasks page 1'])
})

// These are the limits of rounding and of the units: 511 / 1024 rounds down to 0 and 512 / 1024
// rounds up to 1, while exactly 2 ** 20 bytes still count as KB and one byte more gives MB.
test.each([
  [511, '0 KB'],
  [512, '1 KB'],
  [2 ** 20, '1024 KB'],
  [2 ** 20 + 1, '1.0 MB'],
])('formats %i bytes as %s', (bytes, text) => expect(formatBytes(bytes)).toBe(text))

// Each row holds a title, the types of the pages, the chosen start page and the expected options.
// With a task page and a dashboard, the ids are 1 and 2, so page 2 comes first under its own
// heading and page 1 last.
test.each([
  ['Home first without a dashboard', ['tasks'], 'home', ['home', 'A page: 1']],
  ['dashboards first', ['tasks', 'dashboard'], 'home', ['Dashboards: 2', 'Elsewhere: home', 'A page: 1']],
  [
    'also the first dashboard, while it is still chosen',
    ['dashboard'],
    'dashboard',
    ['Dashboards: 1', 'Dashboards: dashboard', 'Elsewhere: home'],
  ],
  ['the first dashboard, even if there is none', [], 'dashboard', ['Dashboards: dashboard', 'home']],
])('lists the possible start pages: %s', (_, types, chosen, expected) => {
  const pages = types.map((type, index) => aPage(String(index + 1), type))
  const options = startOptions([aSpace('s1', 'Home', pages)], chosen)
  // Writes each option as “heading: id”, or as the id alone if it has no heading, so that order
  // and grouping are compared together.
  expect(options.map(({ id, heading: group }) => (group ? `${group}: ${id}` : id))).toEqual(expected)
})
