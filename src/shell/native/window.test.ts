import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { noDisplay, processesUnder, startDisplay, type Display } from '../../../test/display.ts'
import { buildWindowScript, eventually, openTestWindow, type TestWindow } from '../../../test/window.ts'
import { nativeShellAvailable } from './available.ts'

describe.skipIf(noDisplay)('the native window', () => {
  let display: Display
  let script: string
  let window: TestWindow
  let id: string

  const mouse = (...steps: (string | number)[]) => display.run('xdotool', ...steps.map(String))
  const search = () => mouse('search', '--onlyvisible', '--class', '^nuvra$')
  // A search also fails if another window closes in the meantime.
  const findWindow = () => eventually(search)
  const place = async () => {
    const shown = await mouse('getwindowgeometry', '--shell', id)
    const read = (name: string) => Number(new RegExp(`${name}=(\\d+)`).exec(shown)?.[1])
    return [read('X'), read('Y'), read('WIDTH'), read('HEIGHT')]
  }
  const isAt = async (...expected: number[]) => expect(await place()).toEqual(expected)
  /** Presses at a point of the window, moves the pointer in small steps and releases it when `shows` passes. */
  const drag = async (x: number, y: number, right: number, down: number, shows: () => unknown) => {
    await mouse('mousemove', '--window', id, x - 1, y, 'mousemove', '--window', id, x, y)
    await sleep(40)
    await mouse('mousedown', 1)
    for (let step = 0; step < 5; step++) {
      await sleep(40)
      await mouse('mousemove_relative', '--', right / 5, down / 5)
    }
    await eventually(async () => {
      // A window manager that takes over the pointer late only notices the movements after that.
      await mouse('mousemove_relative', 1, 0, 'mousemove_relative', '--', -1, 0)
      await shows()
    })
    await mouse('mouseup', 1)
  }

  beforeAll(async () => {
    display = await startDisplay()
    script = await buildWindowScript(display)
    vi.stubEnv('LC_ALL', 'C.UTF-8')
    window = await openTestWindow(display)
    id = await findWindow()
  })
  afterAll(async () => {
    await window.shell.quit()
    await display.stop()
  })

  test('is available only where it can open', async () => {
    const reason = (env: NodeJS.ProcessEnv) => nativeShellAvailable({ ...process.env, ...env })
    expect(await reason({})).toEqual({ ok: true })
    const noScreen = { ok: false, reason: 'There is no display to open a window on.' }
    for (const DISPLAY of ['', ':987']) expect(await reason({ DISPLAY })).toEqual(noScreen)
    expect(await reason({ PATH: '/nowhere' })).toEqual({
      ok: false,
      reason: 'The window needs packages that are not installed: gjs, gir1.2-gtk-3.0, gir1.2-webkit2-4.1.',
      missingPackages: ['gjs', 'gir1.2-gtk-3.0', 'gir1.2-webkit2-4.1'],
    })
  })

  test('gives the web page the bridge, but no other access to the host', async () => {
    const seen = await window.page(`(() => {
      const frame = document.body.appendChild(document.createElement('iframe')).contentWindow
      return [location.href, isSecureContext, Object.keys(nuvra).length, typeof webkit, typeof frame.webkit, typeof frame.nuvra]
    })()`)
    expect(seen).toEqual(['nuvra-app://app/', true, 6, 'undefined', 'undefined', 'undefined'])
  })

  test('formats numbers and sorts names in English on a system without a language', async () => {
    const seen = await window.page(
      `[(1780.5).toLocaleString(), ...['Z', 'a'].sort(new Intl.Collator().compare)]`,
    )
    expect(seen).toEqual(['1,780.5', 'a', 'Z'])
  })

  test('passes requests, errors and events between the web page and the host', async () => {
    const reminder = { key: 'line\u2028break', at: 1, title: 'Grüße 👋', body: 'x'.repeat(300_000) }
    window.handlers.call.mockResolvedValueOnce(1).mockRejectedValueOnce(new Error('The disk is full.'))
    expect(await window.page(`nuvra.reminders.set([${JSON.stringify(reminder)}])`)).toBe(1)
    expect(window.handlers.call).toHaveBeenCalledWith('reminders:set', [[reminder]])
    await expect(window.page(`nuvra.auth.clear()`)).rejects.toThrow('The disk is full.')

    await window.page(`{
      received = []
      const stop = nuvra.reminders.onFired((reports) => received.push(['first', reports]))
      nuvra.reminders.onFired((reports) => (received.push(['second', reports]), stop()))
    }`)
    window.shell.emit('reminders:fired', [{ key: 'a', at: 1 }])
    window.shell.emit('reminders:fired', [])
    expect(await window.page('received')).toEqual([
      ['first', [{ key: 'a', at: 1 }]],
      ['second', [{ key: 'a', at: 1 }]],
      ['second', []],
    ])
  })

  test('lets the host decide about every navigation', async () => {
    const { navigate } = window.handlers
    navigate.mockClear()
    await window.page(`{
      open('https://example.org/open')
      const link = document.body.appendChild(document.createElement('a'))
      Object.assign(link, { href: 'https://example.org/link', target: '_blank' }).click()
      location.href = 'https://example.org/away'
    }`)
    await eventually(() => expect(navigate).toHaveBeenCalledTimes(3))
    const from = 'nuvra-app://app/'
    expect(navigate.mock.calls.map(([request]) => request)).toEqual([
      { kind: 'new-window', from, to: 'https://example.org/open' },
      { kind: 'new-window', from, to: 'https://example.org/link' },
      { kind: 'navigate', from, to: 'https://example.org/away' },
    ])
    expect(await window.page('location.href')).toBe(from)
  })

  test('passes every key press on to the web page', async () => {
    const keys = ['ctrl+q', 'ctrl+w', 'ctrl+f', 'ctrl+b', 'ctrl+r', 'F5', 'alt+Left', 'Tab']
    await window.page(`{
      pressed = []
      addEventListener('keydown', ({ key, ctrlKey }) => /Control|Alt/.test(key) || pressed.push((ctrlKey ? 'ctrl+' : '') + key))
    }`)
    await mouse('key', ...keys)
    const seen = ['ctrl+q', 'ctrl+w', 'ctrl+f', 'ctrl+b', 'ctrl+r', 'F5', 'ArrowLeft', 'Tab']
    await eventually(async () => expect(await window.page('pressed')).toEqual(seen))
  })

  test('undoes and redoes typing in a text field', async () => {
    await window.page(`{
      field = document.querySelector('header').appendChild(document.createElement('input'))
      field.focus()
    }`)
    const text = (expected: string) =>
      eventually(async () => expect(await window.page('field.value')).toBe(expected))
    await mouse('type', 'words')
    await text('words')
    await mouse('key', 'ctrl+z')
    await text('')
    await mouse('key', 'ctrl+shift+z')
    await text('words')
    await window.page('field.remove()')
  })

  test('leaves tooltips to the web page', async () => {
    await window.page(`{ document.querySelector('button').title = 'From the system' }`)
    await mouse('mousemove', '--window', id, 18, 12, 'mousemove', '--window', id, 20, 12)
    await sleep(1000)
    expect(await search()).toBe(id)
  })

  test('reports the press after a right click, even if the web page was busy', async () => {
    await window.page(`{
      presses = []
      const note = ({ type, button }) => presses.push(type + ' ' + button)
      for (const type of ['pointerdown', 'pointerup']) addEventListener(type, note)
      const work = () => {
        for (const end = Date.now() + 300; Date.now() < end; );
      }
      addEventListener('contextmenu', work, { once: true })
    }`)
    const expectPresses = async (...presses: string[]) =>
      expect(await window.page('presses')).toEqual(presses)
    await mouse('mousemove', '--window', id, 600, 400, 'click', 3)
    await eventually(() => expectPresses('pointerdown 2', 'pointerup 2'))
    await mouse('click', 1)
    await eventually(() => expectPresses('pointerdown 2', 'pointerup 2', 'pointerdown 0', 'pointerup 0'))
  })

  test('moves by its drag handles, resizes at its edges and keeps its minimum size', async () => {
    await eventually(() => isAt(160, 100, 1280, 800))
    await drag(20, 10, 40, 40, () => isAt(160, 100, 1280, 800)) // a button on the handle
    await drag(700, 20, 40, 30, () => isAt(200, 130, 1280, 800))
    await window.page(`{ pressed = 0; addEventListener('pointerdown', () => pressed++) }`)
    await mouse('mousemove', '--window', id, 600, 400, 'click', 1)
    await eventually(async () => expect(await window.page('pressed')).toBe(1))
    await drag(1, 400, -40, 0, () => isAt(160, 130, 1320, 800))
    // The scroll bar is at this edge as well, and its thumb takes precedence.
    await drag(1318, 100, 0, 100, async () =>
      expect(await window.page(`document.querySelector('main').scrollTop`)).toBe(317),
    )
    await isAt(160, 130, 1320, 800)
    await drag(1318, 700, -20, 0, () => isAt(160, 130, 1300, 800))
    await drag(1298, 798, -900, -700, () => isAt(160, 130, 1024, 640))
  })

  test('maximises and restores on a double click, and reports it', async () => {
    await window.page(`{ doubles = 0; addEventListener('dblclick', () => doubles++) }`)
    for (const maximized of [true, false]) {
      await mouse('mousemove', '--window', id, 400, 20, 'click', '--repeat', 2, '--delay', 50, 1)
      await eventually(() => expect(window.handlers.maximizedChanged).toHaveBeenLastCalledWith(maximized))
      expect(window.shell.state().maximized).toBe(maximized)
    }
    expect(await window.page('doubles')).toBe(0)

    window.shell.setFullScreen(true)
    await eventually(() => isAt(0, 0, 1600, 1000))
    window.shell.setFullScreen(false)
    await eventually(() => isAt(160, 130, 1024, 640))
  })

  test('stays open when the user wants to close it, and reports that', async () => {
    await mouse('key', 'alt+F4')
    await eventually(() => expect(window.handlers.closeRequested).toHaveBeenCalledOnce())
    expect(window.shell.state().visible).toBe(true)
  })

  test.each(['hide', 'minimize'] as const)('returns to its old position after "%s"', async (leave) => {
    window.shell[leave]()
    await eventually(() => expect(search()).rejects.toThrow())
    window.shell.show()
    await findWindow()
    await eventually(() => isAt(160, 130, 1024, 640))
    await eventually(async () => expect(await mouse('getactivewindow')).toBe(id))
  })

  test('reloads the web page after a crash, and reports when the window process ends', async () => {
    const program = Number(await mouse('getwindowpid', id))
    window.handlers.call.mockClear()
    const pages = processesUnder(program).filter(({ name }) => name === 'WebKitWebProces')
    for (const page of pages) process.kill(page.id, 'SIGKILL')
    await eventually(() => expect(window.handlers.call).toHaveBeenCalledWith('auth:clear', []))
    process.kill(program, 'SIGKILL')
    await eventually(() => expect(window.handlers.ended).toHaveBeenCalledOnce())
    expect(await window.shell.pickFiles({ title: '', filterName: '', extensions: [] })).toEqual([])
  })

  test('starts hidden at its full size, and keeps the stored data of the web page', async () => {
    const first = await openTestWindow(display, { hidden: true })
    // A web page can save on "pagehide", and ask for more time.
    await first.page(`(addEventListener('pagehide', (event) => {
      event.preventDefault()
      setTimeout(() => {
        localStorage.setItem('saved', 'yes')
        dispatchEvent(new Event('nuvra-saved'))
      }, 300)
    }), 0)`)
    await first.shell.quit()
    expect(first.handlers.ended).not.toHaveBeenCalled()

    const second = await openTestWindow(display, { dataFolder: first.dataFolder, hidden: true })
    await sleep(300)
    expect(second.shell.state().visible).toBe(false)
    expect(await second.page(`[localStorage.getItem('saved'), innerWidth, innerHeight]`)).toEqual([
      'yes',
      1280,
      800,
    ])
    second.shell.minimize()
    // The user can now find the window in the desktop's list.
    await eventually(async () => {
      await mouse('search', '--class', '^nuvra$', 'windowactivate', '%@').catch(() => {})
      expect(second.shell.state().visible).toBe(true)
    })
    second.shell.hide()
    second.shell.show()
    await findWindow()
    await second.shell.quit()
  })

  test('ends the window process when the window is destroyed from outside', async () => {
    const taken = await openTestWindow(display)
    await mouse('windowclose', await findWindow())
    await eventually(() => expect(taken.handlers.ended).toHaveBeenCalledOnce())
  })

  test('never shows a light frame while it starts', async () => {
    const screen = [
      '-f',
      'x11grab',
      '-framerate',
      '60',
      '-video_size',
      '64x64',
      '-grab_x',
      '800',
      '-grab_y',
      '500',
    ]
    const recording = spawn(
      'ffmpeg',
      [
        '-loglevel',
        'error',
        ...screen,
        '-i',
        process.env['DISPLAY'] ?? '',
        '-f',
        'rawvideo',
        '-pix_fmt',
        'gray',
        '-',
      ],
      { stdio: ['ignore', 'pipe', 'inherit'] },
    )
    const frames: Buffer[] = []
    recording.stdout.on('data', (part: Buffer) => frames.push(part))
    await once(recording.stdout, 'data')
    const started = await openTestWindow(display)
    await eventually(() => expect(frames.at(-1)).toContain(58)) // the web page itself
    recording.kill('SIGINT')
    await once(recording, 'close')
    await started.shell.quit()
    expect(Math.max(...new Set(Buffer.concat(frames)))).toBeLessThan(70)
  })

  test('ends with the host, even if the host is killed', async () => {
    const host = spawn(process.execPath, [
      '-e',
      `const { pid } = require('node:child_process').spawn('gjs', ['-m', process.argv[1]], { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
      console.log(pid)`,
      script,
    ])
    const program = Number(await new Promise((resolve) => host.stdout.once('data', resolve)))
    await sleep(500)
    expect(existsSync(`/proc/${program}`)).toBe(true)
    host.kill('SIGKILL')
    await eventually(() => expect(existsSync(`/proc/${program}`)).toBe(false))
  })
})
