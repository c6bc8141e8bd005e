/*
 * Runs the whole account deletion through the rendered account section, with only the calls to the
 * server replaced. A helper gets past the phrase and the password to the first question, and each
 * test goes on from there. The first test covers the request body and a wrong password, the second
 * what the user sees for each way in which the request can fail.
 */
import { screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { api, ApiError } from '@/lib/server/api'
import { clearSession, saveSession } from '@/lib/server/session'
import { renderInWorkspace } from '../../../../../test/renderer/render'
import { AccountSection } from '../sections/AccountSection'

/**
 * Matches the whole name, so 'Delete' does not find 'Delete my account'.
 */
const button = (name: string) => screen.getByRole('button', { name })
const password = () => screen.getByLabelText('Enter your password to confirm')

// The section offers deletion to a signed-in user, so each test starts with a session and ends
// without one.
beforeEach(() => saveSession({ access: 'a', refresh: 'r' }))
afterEach(clearSession)

/** Opens the first question, after the phrase and the password. */
async function openSurvey(respond: () => Promise<unknown>) {
  // `respond` becomes the answer to every POST, so it decides how the deletion request ends.
  const post = vi.spyOn(api, 'post').mockImplementation(respond)
  const { user } = renderInWorkspace(<AccountSection />)
  // The phrase is accepted with other capitals and with spaces around it. The spaces around the
  // password matter, and the request has to contain them.
  await user.type(screen.getByPlaceholderText('delete my account'), ' Delete my Account {Enter}')
  await user.type(password(), ' secret {Enter}')
  return { user, post }
}

test('sends the answers with the request, and asks for the password again if it was wrong', async () => {
  const wrong = new ApiError(400, { password: ['That is not your password.'] })
  const { user, post } = await openSurvey(() => Promise.reject(wrong))
  // The price is ticked and unticked again, which leaves only 'bugs' in the expected reasons.
  await user.click(screen.getByLabelText('The price isn’t right for me'))
  await user.click(screen.getByLabelText('It didn’t work reliably'))
  await user.click(screen.getByLabelText('The price isn’t right for me'))
  await user.click(button('Next'))
  await user.click(button('Speed'))
  await user.click(button('Next'))
  // The second chip replaces the first, since this question takes one answer. The text is then
  // typed without a click on the field, which works only because the field takes the focus when it
  // appears. Its outer spaces are gone from the request.
  await user.click(button('Trello'))
  await user.click(button('Something else'))
  await user.keyboard(' A notebook ')
  await user.click(button('Next'))
  await user.click(button('Delete my account'))
  expect(post.mock.lastCall).toEqual([
    '/api/auth/delete-account/',
    {
      password: ' secret ',
      reasons: ['bugs'],
      detail: '',
      disliked: ['speed'],
      replacement: 'A notebook',
    },
  ])

  // A wrong password leads back to the first dialog with the password still filled in. Continuing
  // from there shows the earlier answers again.
  expect(screen.getByRole('alert')).toHaveTextContent('That is not your password.')
  expect(password()).toHaveValue(' secret ')
  await user.click(button('Continue'))
  expect(screen.getByLabelText('It didn’t work reliably')).toBeChecked()
  await user.keyboard('{Escape}')
  expect(screen.queryByRole('dialog')).not.toBeInTheDocument()
  expect(button('Delete')).toBeDisabled()
})

const FAILED = 'That didn’t go through, and nothing was deleted. Please try again.'
/**
 * Rejects with a TypeError, as `fetch` does when no response arrives, and not with an `ApiError`.
 */
const lost = () => Promise.reject(new TypeError('lost'))
// Each row has a name, the result of the deletion request, the result of a GET made afterwards,
// and the expected message. Null means that the dialog has closed, because the session turned out
// to be gone. In the first row the GET would fail too, yet the server's own 'Too many tries.' is
// expected.
test.each([
  [
    'refused',
    () => Promise.reject(new ApiError(429, { detail: 'Too many tries.' })),
    lost,
    'Too many tries.',
  ],
  ['lost, but the account still exists', lost, () => Promise.resolve({}), FAILED],
  ['lost, but the account is deleted', lost, () => clearSession().then(lost), null],
  ['lost, and the server does not respond', lost, lost, 'The server does not answer. Please try again.'],
])('shows the right result when the response is %s', async (_, respond, account, message) => {
  const { user } = await openSurvey(respond)
  vi.spyOn(api, 'get').mockImplementation(account)
  await user.click(button('Skip to the end'))
  await user.click(button('Delete my account'))
  if (message === null) expect(screen.queryByRole('dialog')).not.toBeInTheDocument()
  else expect(screen.getByRole('alert')).toHaveTextContent(message)
})
