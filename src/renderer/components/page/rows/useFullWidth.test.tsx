/*
 * Mounts a small page under a route whose outlet context stands in for the shell, with the sidebar
 * state in a plain variable, and checks that the hook puts the sidebar back as it was.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { MemoryRouter, Outlet, Route, Routes } from 'react-router'
import { expect, test } from 'vitest'
import { useFullWidth } from './useFullWidth'

function Page() {
  const [fullWidth, toggle] = useFullWidth()
  return <button onClick={toggle}>{fullWidth ? 'Full' : 'Wide'}</button>
}

test.each([true, false])(
  'leaving full width or the page restores the sidebar (collapsed before: %s)',
  async (start) => {
    let collapsed = start
    const shell = {
      isSidebarCollapsed: () => collapsed,
      setSidebarCollapsed: (next: boolean) => (collapsed = next),
    }
    const { unmount } = render(
      <MemoryRouter>
        <Routes>
          <Route element={<Outlet context={shell} />}>
            <Route path="*" element={<Page />} />
          </Route>
        </Routes>
      </MemoryRouter>,
    )
    const user = userEvent.setup()
    await user.click(screen.getByText('Wide'))
    expect(collapsed).toBe(true)
    await user.click(screen.getByText('Full'))
    expect(collapsed).toBe(start)
    // Full width is entered again so that the unmount has something to restore: with a start of
    // false, the variable goes to true and back to false.
    await user.click(screen.getByText('Wide'))
    unmount()
    expect(collapsed).toBe(start)
  },
)
