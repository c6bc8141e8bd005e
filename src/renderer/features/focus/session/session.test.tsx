/*
 * Tests the full screen hook, the audio player and the session overlay. The first two are driven
 * on their own, with a stubbed desktop and with events fired on the audio element. The overlay
 * tests start a session through the hook in one React tree and look at it in another. That works
 * because both trees share the running session, so each of those tests must end its session for
 * the next one.
 */
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { settle } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../../test/renderer/render'
import { DEFAULT_PLAN, type FocusMode } from '../model'
import { useFocusSession } from '../runningSession'
import { SessionOverlay } from './SessionOverlay'
import { useFullScreen } from './useFullScreen'
import { usePlayer } from './usePlayer'

/**
 * Runs something and then waits inside `act`, so that the state set by promises it started is
 * applied before the test goes on.
 */
const actAndSettle = (run: () => unknown) =>
  act(async () => {
    run()
    await settle()
  })

test('full screen ends with the session, but is not toggled if the desktop has ended it already', async () => {
  // Stands for the real state of the window, which both stubbed functions use.
  let full = false
  const toggleFullScreen = vi.fn(() => Promise.resolve((full = !full)))
  vi.stubGlobal('nuvra', { window: { toggleFullScreen, isFullScreen: () => Promise.resolve(full) } })
  const first = renderHook(useFullScreen)
  await actAndSettle(() => first.result.current.toggle())
  expect(first.result.current.fullScreen).toBe(true)
  first.unmount()
  // The cleanup asks for the state before it toggles, so full screen ends a little after the
  // unmount.
  await waitFor(() => expect(full).toBe(false))

  const second = renderHook(useFullScreen)
  await actAndSettle(() => second.result.current.toggle())
  // The window leaves full screen without the hook. The resize event is what makes the hook ask
  // again.
  full = false
  await actAndSettle(() => dispatchEvent(new Event('resize')))
  expect(second.result.current.fullScreen).toBe(false)
  // Forgets the toggle that started full screen, so that only calls during the unmount count.
  toggleFullScreen.mockClear()
  // Waits for the cleanup to finish. Without that, the check below would pass before a wrong
  // toggle could happen.
  await actAndSettle(second.unmount)
  expect(toggleFullScreen).not.toHaveBeenCalled()
})

function Player({ names }: { names: readonly string[] }) {
  // The names serve as ids, so they must differ: the player continues with a new file only when
  // the id of the track changes.
  const library = names.map((name) => ({ id: name, name }))
  const { element, track, playing, toggle } = usePlayer(library, 1)
  return (
    <>
      <button onClick={toggle}>{`${playing ? 'playing' : 'silent at'} ${track?.name}`}</button>
      {element}
    </>
  )
}

test('files play in a loop, and stop if none of them can be played, until the user tries again', () => {
  const { container } = render(<Player names={['Rain', 'Wind', 'Fire']} />)
  const button = screen.getByRole('button')
  const audio = container.querySelector('audio') as HTMLAudioElement
  fireEvent.click(button)
  expect(button).toHaveTextContent('playing Rain')
  fireEvent.error(audio)
  // Loaded metadata sets the count of failures back to 0, so the error of Rain does not count
  // below.
  fireEvent.loadedMetadata(audio)
  expect(button).toHaveTextContent('playing Wind')
  fireEvent.ended(audio)
  fireEvent.ended(audio)
  expect(button).toHaveTextContent('playing Rain')

  // The errors of Rain and Wind move on to the next file. The third, of Fire, reaches the
  // library's length of 3 and pauses, and the last two change nothing more.
  for (let file = 0; file < 5; file++) fireEvent.error(audio)
  expect(button).toHaveTextContent('silent at Fire')
  fireEvent.click(button)
  expect(button).toHaveTextContent('playing Fire')
})

/** Renders a session of the page "focus" that has run for some minutes. */
function run(mode: FocusMode, minutes: number, pages = ['focus']) {
  const { result: session } = renderHook(useFocusSession)
  // Only the start of the session sees this earlier time. Once the real clock is back, a session
  // of 185 minutes has run for 3h 5m.
  vi.setSystemTime(Date.now() - minutes * 60_000)
  act(() => session.current.start('focus', { plan: { ...DEFAULT_PLAN, mode } }))
  vi.useRealTimers()
  act(() => session.current.rename('Essay'))
  const spaces = [
    aSpace(
      's',
      'Home',
      pages.map((id) => aPage(id, 'focus')),
    ),
  ]
  return { session, ...renderInWorkspace(<SessionOverlay open Tabs={() => null} />, { spaces }) }
}

test.each<[FocusMode, minutes: number, asks: boolean]>([
  ['stopwatch', 185, true],
  ['stopwatch', 0.9, false],
  ['timer', 20, false],
])('restarting a %s after %d minutes asks first: %s', async (mode, minutes, asks) => {
  const { user, session } = run(mode, minutes)
  // Reads `session.current` anew on each call, since the hook returns a new value after a change.
  const start = () => session.current.session?.startedAt
  const before = start()
  await user.click(screen.getByRole('button', { name: 'Restart this focus phase' }))
  if (asks) {
    expect(start()).toBe(before)
    expect(screen.getByRole('dialog', { name: 'Restart this focus phase?' })).toHaveTextContent('3h 5m')
    await user.click(screen.getByRole('button', { name: 'Restart' }))
  }
  expect(start()).not.toBe(before)
  act(() => session.current.end())
})

test('a session whose page was deleted says that it will not be recorded', async () => {
  const { user, session } = run('timer', 20, ['another'])
  expect(screen.getByRole('status')).toHaveTextContent('Its Focus page was deleted')
  await user.click(screen.getByRole('button', { name: 'End session' }))
  const question = screen.getByRole('dialog', { name: 'End this session?' })
  expect(question).toHaveTextContent('this session will not be recorded')
  // Does not clash with the line above, because "will not be recorded" does not contain "will be
  // recorded".
  expect(question).not.toHaveTextContent('will be recorded')
  act(() => session.current.end())
})
