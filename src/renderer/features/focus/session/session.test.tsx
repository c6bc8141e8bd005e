import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { settle } from '../../../../../test/renderer/heldServer'
import { useFullScreen } from './useFullScreen'
import { usePlayer } from './usePlayer'

const settled = (run: () => unknown) =>
  act(async () => {
    run()
    await settle()
  })

test('the window leaves full screen with the session, but is not taken there when the desktop was faster', async () => {
  let full = false
  const toggleFullScreen = vi.fn(() => Promise.resolve((full = !full)))
  vi.stubGlobal('nuvra', { window: { toggleFullScreen, isFullScreen: () => Promise.resolve(full) } })
  const first = renderHook(useFullScreen)
  await settled(() => first.result.current.toggle())
  expect(first.result.current.fullScreen).toBe(true)
  first.unmount()
  await waitFor(() => expect(full).toBe(false))

  const second = renderHook(useFullScreen)
  await settled(() => second.result.current.toggle())
  full = false
  await settled(() => dispatchEvent(new Event('resize')))
  expect(second.result.current.fullScreen).toBe(false)
  toggleFullScreen.mockClear()
  await settled(second.unmount)
  expect(toggleFullScreen).not.toHaveBeenCalled()
})

function Player({ names }: { names: readonly string[] }) {
  const library = names.map((name) => ({ id: name, name }))
  const { element, track, playing, toggle } = usePlayer(library, 1)
  return (
    <>
      <button onClick={toggle}>{`${playing ? 'playing' : 'silent at'} ${track?.name}`}</button>
      {element}
    </>
  )
}

test('files play in a circle; when none of them can be played there is silence, until the user tries again', () => {
  const { container } = render(<Player names={['Rain', 'Wind', 'Fire']} />)
  const button = screen.getByRole('button')
  const audio = container.querySelector('audio') as HTMLAudioElement
  fireEvent.click(button)
  expect(button).toHaveTextContent('playing Rain')
  fireEvent.error(audio)
  fireEvent.loadedMetadata(audio)
  expect(button).toHaveTextContent('playing Wind')
  fireEvent.ended(audio)
  fireEvent.ended(audio)
  expect(button).toHaveTextContent('playing Rain')

  for (let file = 0; file < 5; file++) fireEvent.error(audio)
  expect(button).toHaveTextContent('silent at Fire')
  fireEvent.click(button)
  expect(button).toHaveTextContent('playing Fire')
})
