/*
 * Checks how the banner is moved, replaced and protected, by pressing its buttons and keys and
 * looking at the settings it hands to `onBannerChange`. An image is put into local storage before
 * rendering, because the setting itself holds only the type and the position.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { renderInWorkspace } from '../../../../../test/renderer/render'
import { PageBanner } from './PageBanner'

const button = (name: string) => screen.getByRole('button', { name })

test('arrow keys move the image, and only saving stores its position', async () => {
  localStorage.setItem('nuvra:banner-img:p', 'data:image/jpeg;base64,AAAA')
  const onChange = vi.fn()
  const { user } = renderInWorkspace(
    <PageBanner pageId="p" banner={{ type: 'image', posY: 0.02 }} editable onBannerChange={onChange} />,
  )
  button('Reposition').focus()
  // Enter presses the focused button and starts the move. Escape drops the draft, so the step up
  // is not saved.
  await user.keyboard('{Enter}{ArrowUp}{Escape}')
  expect(onChange).not.toHaveBeenCalled()
  // The draft starts again at 0.02. One step down stops at 0, and two steps up of 0.05 each give
  // 0.1. The last Enter saves, because the same button has kept the focus.
  await user.keyboard('{Enter}{ArrowDown}{ArrowUp}{ArrowUp}{Enter}')
  expect(onChange.mock.calls).toEqual([[{ type: 'image', posY: 0.1 }]])
  expect(button('Reposition')).toHaveFocus()
})

test('removing the image restores the default gradient of the page type', async () => {
  localStorage.setItem('nuvra:banner-img:p', 'data:image/jpeg;base64,AAAA')
  const onChange = vi.fn()
  const banner = { type: 'image', posY: 0.5 } as const
  const { user } = renderInWorkspace(
    <PageBanner pageId="p" banner={banner} typeId="habits" editable onBannerChange={onChange} />,
  )
  await user.click(button('Change banner'))
  await user.click(button('Remove image'))
  // Removing stores the default gradient of the type as an ordinary setting, in a single call.
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ type: 'gradient', id: 'dusk' })
})

test('arrow keys and Escape do not reach the image while a popover is open', async () => {
  localStorage.setItem('nuvra:banner-img:p', 'data:image/jpeg;base64,AAAA')
  const onChange = vi.fn()
  const { user } = renderInWorkspace(
    <>
      <PageBanner pageId="p" banner={{ type: 'image', posY: 0.5 }} editable onBannerChange={onChange} />
      <Popover>
        <PopoverTrigger>More</PopoverTrigger>
        <PopoverContent>Something else</PopoverContent>
      </Popover>
    </>,
  )
  await user.click(button('Reposition'))
  await user.click(button('More'))
  // If these keys reached the banner, the arrow would move the image to 0.55 and Escape would end
  // the move, leaving no "Save position" button to click below.
  await user.keyboard('{ArrowUp}{Escape}')
  expect(screen.queryByText('Something else')).toBeNull()
  await user.click(button('Save position'))
  expect(onChange.mock.calls).toEqual([[{ type: 'image', posY: 0.5 }]])
})

test.each([true, false])(
  'in focus mode the banner can be changed unless editing is restricted (restricted: %s)',
  (editing) => {
    localStorage.setItem('nuvra:focus-mode', 'true')
    localStorage.setItem('nuvra:focus-scopes', JSON.stringify({ editing }))
    // `editable` is left out on purpose here, since a given value would override what focus mode
    // says.
    renderInWorkspace(<PageBanner pageId="p" banner={null} typeId="habits" />)
    expect(screen.queryAllByRole('button', { name: 'Change banner' })).toHaveLength(editing ? 0 : 1)
  },
)

test('the picker marks no gradient while the default of the page type shows', async () => {
  const { user } = renderInWorkspace(<PageBanner pageId="p" banner={null} typeId="habits" editable />)
  await user.click(button('Change banner'))
  // The default does show, but the mark follows the stored setting, which is null, and not the
  // gradient on screen.
  expect(screen.queryByRole('button', { pressed: true })).toBeNull()
  expect(screen.queryByText('Remove image')).toBeNull()
})
