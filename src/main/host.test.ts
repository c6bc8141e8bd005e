/*
 * Drives a real host through a fake shell: the tests call operations as the page would, or report
 * window and tray events as a shell would. They then check the return values, the shell's log and
 * events, and the calls of the quit mock. Each setUp makes a separate host, but within a test the
 * log and the background, tray and sign-in states carry over, so the order of the steps matters.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { Operation } from '../bridge/contract.ts'
import type { Shell } from '../shell/port.ts'
import { fakeShell } from '../../test/fakeShell.ts'
import { createHost } from './host.ts'

/**
 * The argument replaces some of the abilities that the fake shell claims to have.
 */
function setUp(can?: Partial<Shell['can']>) {
  const shell = fakeShell(can)
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-host-'))
  const quit = vi.fn()
  // Stands in for the autostart file, so that a get after a set sees the new value.
  let login = false
  const host = createHost(shell, {
    folders: { data: folder, config: join(folder, 'config') },
    resources: '/resources',
    apiBase: 'http://127.0.0.1:1',
    isLocalServer: true,
    webAuthUrl: 'http://127.0.0.1:1/auth.html',
    loginItem: { get: () => login, set: (enabled) => (login = enabled) },
    install: null,
    quit,
  })
  // The arguments are unknown on purpose of type: tests also pass values that the host must
  // refuse.
  const call = (operation: Operation, ...args: unknown[]) => host.call(operation, args)
  return { shell, host, quit, call }
}

test('closing the window quits Nuvra unless background mode is on', async () => {
  const { shell, host, quit, call } = setUp()
  host.closeRequested()
  expect(quit).toHaveBeenCalledTimes(1)

  // The text "true" is not a boolean, so the request is refused and no tray icon appears.
  expect(await call('system:set-background', 'true')).toBe(false)
  expect(shell.tray).toBeNull()
  expect(await call('system:set-background', true)).toBe(true)
  // Creating the icon is not enough: closing hides the window once the shell reports that the icon
  // is really there.
  host.trayChanged(true)
  await call('window:close')
  expect(shell.log).toEqual(['hide'])
  expect(quit).toHaveBeenCalledTimes(1)

  const labels = shell.tray?.items.map((item) => (item === 'separator' ? '-' : item.label))
  expect(labels).toEqual(['Open Nuvra', '-', 'Quit Nuvra'])
  shell.tray?.onClick()
  expect(shell.log).toEqual(['hide', 'show'])

  host.prepareToQuit()
  expect(shell.tray).toBeNull()
  host.closeRequested()
  expect(shell.log).toEqual(['hide', 'show'])
  // The setting is still accepted while Nuvra quits, but it must not bring the tray icon back.
  expect(await call('system:set-background', true)).toBe(true)
  expect(shell.tray).toBeNull()
})

test('closing hides the window in background mode, or minimises it while there is no tray icon', async () => {
  const { shell, host, quit, call } = setUp()
  // Takes the newest event, since the state is sent again when it changes.
  const inTray = () => shell.events.findLast(({ event }) => event === 'system:tray-changed')?.payload
  await call('system:set-background', true)
  // No icon has been reported yet. A hidden window could not be reached, so it is minimised.
  host.closeRequested()
  expect(shell.log).toEqual(['minimize'])
  host.trayChanged(true)
  // The minimised window was hidden when the icon came. Now that the icon is gone, it is minimised
  // again so that the user can get to it.
  host.trayChanged(false)
  expect(shell.log).toEqual(['minimize', 'hide', 'minimize'])
  expect(inTray()).toBe(false)

  shell.show()
  // A window that the user has opened stays open when the icon returns.
  host.trayChanged(true)
  expect([shell.log.at(-1), inTray()]).toEqual(['show', true])
  await call('system:set-background', false)
  expect([shell.log.at(-1), inTray()]).toEqual(['show', false])
  await call('system:quit')
  expect(quit).toHaveBeenCalledOnce()
})

test('closing quits Nuvra in background mode when nobody is signed in and there is no tray icon', async () => {
  const { shell, host, quit, call } = setUp()
  await call('system:set-background', true)
  // Signing out changes what a close does without an icon: it quits, where the test above
  // minimises.
  await call('auth:clear')
  host.closeRequested()
  expect(quit).toHaveBeenCalledOnce()
  // With an icon the window is hidden even when nobody is signed in, so the count of quit stays at
  // one.
  host.trayChanged(true)
  host.closeRequested()
  expect([quit.mock.calls.length, shell.log]).toEqual([1, ['hide']])
})

test.each([
  [false, ['open hidden', 'minimize']],
  [true, ['open hidden', 'hide']],
])('the window starts hidden or minimised at login (background mode: %s)', async (background, expected) => {
  const { shell, host, call } = setUp()
  shell.window.visible = false
  // createWindow marks the start as hidden before it opens the window. The log gets its second
  // line after the background setting is known: minimise if it is off, hide if it is on and the
  // icon is there.
  await host.createWindow(true)
  await call('system:set-background', background)
  if (background) host.trayChanged(true)
  expect(shell.log).toEqual(expected)
})

test('requests that the shell does not support return false or an empty list', async () => {
  const { host, quit, call } = setUp({ window: false, tray: false, pickFiles: false, loginItem: false })
  expect(await call('system:set-background', true)).toBe(false)
  expect(await call('system:set-launch-at-login', true)).toBe(false)
  expect(await call('system:get-launch-at-login')).toBe(false)
  expect(await call('window:toggle-maximize')).toBe(false)
  expect(await call('media:pick')).toEqual([])
  await call('window:close')
  expect(quit).not.toHaveBeenCalled()
  // Plain objects inherit a "constructor", so a simple lookup by name would find a function here.
  // The host must reject such a name.
  await expect(host.call('constructor' as Operation, [])).rejects.toThrow()
})

test('toggles return the new state', async () => {
  const { call } = setUp()
  // The second call of each pair asks for the state separately, to show that the toggle has
  // returned the real one.
  expect([await call('window:toggle-maximize'), await call('window:is-maximized')]).toEqual([true, true])
  expect([await call('window:toggle-maximize'), await call('window:is-maximized')]).toEqual([false, false])
  expect([await call('window:toggle-full-screen'), await call('window:is-full-screen')]).toEqual([true, true])
  expect(await call('system:set-launch-at-login', true)).toBe(true)
  // The number 1 is truthy but not a boolean, so it does not count as true.
  expect(await call('system:set-launch-at-login', 1)).toBe(false)
})

// Each row has the target, the decision and the log line for an address that goes to the browser.
// The part after "#" may change within the app's own page, but another path or host is stopped.
test.each([
  ['nuvra-app://app/index.html#/page/1', 'allow', null],
  ['nuvra-app://app/index.html', 'allow', null],
  ['nuvra-app://app/other.html', 'stop', null],
  ['nuvra-app://evil/index.html', 'stop', null],
  ['https://example.org/a?b#c', 'stop', 'open https://example.org/a?b#c'],
  ['file:///etc/passwd', 'stop', null],
  ['javascript:alert(1)', 'stop', null],
  ['not an address', 'stop', null],
])('for a navigation to %s the host returns "%s"', (to, decision, opened) => {
  const { shell, host } = setUp()
  expect(host.navigate({ kind: 'navigate', from: 'nuvra-app://app/index.html#/', to })).toBe(decision)
  // A new window is refused even for the app's own page. A web address is still opened outside,
  // which is why the log has the same line twice.
  expect(host.navigate({ kind: 'new-window', from: 'nuvra-app://app/index.html', to })).toBe('stop')
  expect(shell.log).toEqual(opened ? [opened, opened] : [])
})
