/*
 * Runs the native window on a display of its own and checks how it works with a Linux desktop,
 * from links and dialogs to the tray and the key store. The tests share one display, home folder,
 * audio server and window, so what one test starts or hides is still so in the next. Services of
 * the desktop are real programs or short GJS scripts on the bus. Results come back through mocked
 * handlers, files in the home folder and values from the page. Several tests first check what
 * happens without a service, so they must do that before they start it.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { noDisplay, startDisplay, type Display } from '../../../test/display.ts'
import { buildWindowScript, eventually, openTestWindow, type TestWindow } from '../../../test/window.ts'
import { AUDIO_TYPES, serveAudio, type AudioServer } from '../../main/audio.ts'
import { createLoginItem, registerApplication, serverVariables } from '../../main/desktopEntry.ts'

describe.skipIf(noDisplay)('the native window on a desktop', () => {
  let display: Display
  let audio: AudioServer
  let window: TestWindow
  let home: string

  beforeAll(async () => {
    display = await startDisplay()
    home = display.home
    // The test of the file dialog needs these names: `.MP3` in capitals must pass its filter, and
    // `cover.jpg` must not.
    const music = 'mkdir config Music; touch Music/Rain.MP3 Music/Wind.ogg Music/cover.jpg'
    await display.run(
      'sh',
      '-c',
      `cd "$HOME"; ${music}; echo 'XDG_MUSIC_DIR="$HOME/Music"' > config/user-dirs.dirs`,
    )
    await buildWindowScript(display)
    // The id of a sound is also its file extension here: `mp3` leads to `tone.mp3`. The files do
    // not have to exist yet, but the window needs the address of this server.
    audio = await serveAudio((id) => join(home, `tone.${id}`))
    window = await openTestWindow(display, { audioBase: audio.base })
    // With `--sync`, the search waits until the window is visible, so no test starts before that.
    await display.run('xdotool', 'search', '--sync', '--onlyvisible', '--class', '^nuvra$')
  })
  afterAll(async () => {
    await window.shell.quit()
    audio.close()
    await display.stop()
  })

  /**
   * Runs a script in place of a service of the desktop. The returned function resolves to the next line that it prints.
   */
  const runFakeService = (script: string): (() => Promise<unknown>) => {
    // The main loop keeps the script running after its last line, so that it can go on answering
    // calls and receiving signals from the bus.
    const program = display.start(
      'gjs',
      '-c',
      `const { Gio, GLib } = imports.gi\n${script}\nnew GLib.MainLoop(null, false).run()`,
    )
    // The iterator is created at once and shared by all calls, so lines that are printed before
    // anyone asks for them wait in order.
    const lines = createInterface(program.stdout)[Symbol.asyncIterator]()
    // Each line must be JSON. If the program ends without another line, the parsing fails and so
    // does the test, instead of waiting forever.
    return async () => JSON.parse(String((await lines.next()).value)) as unknown
  }

  const startService = async (name: string, command: string, ...args: string[]) => {
    // The watch also reports a name that already has an owner, so it does not matter whether this
    // script or the service is ready first.
    const ready = runFakeService(
      `Gio.bus_watch_name(Gio.BusType.SESSION, '${name}', 0, () => print(1), null)`,
    )
    display.start(command, ...args)
    await ready()
  }

  test('opens a `nuvra:` link in the installed copy, even if its path has special characters', async () => {
    // Quotes, spaces, `%` and `$` have a meaning in the command of a desktop entry or in a shell,
    // so the path breaks if one of them is not escaped.
    const program = join(home, "it's 100% $mine", 'nuvra')
    mkdirSync(dirname(program))
    // Ends each argument with `|` and appends to the file. Exactly one link and one `|` therefore
    // prove that the program ran once, with the link as a single, unchanged argument.
    writeFileSync(program, '#!/bin/sh\nprintf "%s|" "$@" >> "$HOME/opened"', { mode: 0o755 })
    const launch = { command: [program], program, icon: '', variables: {} }
    registerApplication(join(home, 'data', 'applications'), launch, true)
    const link = 'nuvra://auth?code=a%20b&state=c'
    // The registration may still be going on after the call has returned, and `xdg-open` finds the
    // program only when it is complete.
    await eventually(() =>
      expect(readFileSync(join(home, 'config', 'mimeapps.list'), 'utf8')).toContain('nuvra'),
    )
    await display.run('xdg-open', link)
    await eventually(() => expect(readFileSync(join(home, 'opened'), 'utf8')).toBe(`${link}|`))
  })

  test('the menu and the login start Nuvra with the variables that choose its server', async () => {
    const program = join(home, 'started')
    // Writes the arguments and the environment to a file named after the first argument, so the
    // start from the menu and the one at login do not overwrite each other.
    writeFileSync(program, '#!/bin/sh\n{ echo "$@"; env; } > "$HOME/$1"', { mode: 0o755 })
    const variables = serverVariables({
      NUVRA_API_URL: 'https://bücher.example',
      NUVRA_AUTH_URL: 'https://a.test/?a=%20&b=1',
      NODE_EXTRA_CA_CERTS: `my certs/it's "the" $CA \\ 100%.pem`,
    })
    const launch = { command: [program], program, icon: '', variables }
    registerApplication(join(home, 'data', 'applications'), launch, true)
    createLoginItem(join(home, 'config', 'autostart'), launch).set(true)
    await display.run('xdg-open', 'nuvra:menu')
    // Launches the autostart entry directly, as there is no real login in this test.
    await display.run(
      'gjs',
      '-c',
      `imports.gi.Gio.DesktopAppInfo.new_from_filename('${home}/config/autostart/nuvra.desktop').launch([], null)`,
    )
    const expected = Object.entries(variables).map(([name, value]) => `${name}=${value}`)
    // The certificate path was given relative to the current folder. A desktop starts programs in
    // another folder, so the path must have become absolute.
    expect(expected[2]).toContain(`=${process.cwd()}/my certs/`)
    for (const argument of ['nuvra:menu', '--hidden']) {
      // The file may be missing or half written at first, so it is read again on each attempt.
      // Other variables of the environment may be there too.
      await eventually(() =>
        expect(readFileSync(join(home, argument), 'utf8').split('\n')).toEqual(
          expect.arrayContaining([argument, ...expected]),
        ),
      )
    }
  })

  test('reports an address that no program can open', async () => {
    const failed = vi.fn()
    window.shell.openAddress('nobody-knows:this', failed)
    await eventually(() => expect(failed).toHaveBeenCalledOnce())
  })

  test('plays and seeks every kind of audio file', async () => {
    // Drops the dot, so `.mp3` becomes `mp3`, which then serves as file extension and as id of the
    // sound.
    const kinds = Object.keys(AUDIO_TYPES).map((extension) => extension.slice(1))
    const tone = ['-loglevel', 'error', '-f', 'lavfi', '-i', 'sine=duration=4']
    await display.run('ffmpeg', ...tone, ...kinds.map((kind) => join(home, `tone.${kind}`)))
    // The first `timeupdate` shows that playback has begun, and the one after `seeked` that it
    // goes on from the new position. Listeners that are added just after `currentTime` is set
    // still get the event, since it is sent later.
    const result = await window.page(`Promise.all(${JSON.stringify(kinds)}.map(async (kind) => {
      const player = new Audio(nuvra.media.url(kind))
      const next = (event) => new Promise((resolve) => player.addEventListener(event, resolve, { once: true }))
      await player.play()
      await next('timeupdate')
      player.currentTime = 3
      await next('seeked')
      await next('timeupdate')
      player.pause()
      return [player.src, Math.round(player.duration), player.currentTime >= 3]
    }))`)
    // The page keeps seeing the `nuvra-audio:` address. The duration is rounded because some
    // formats make the tone of 4 seconds slightly longer.
    expect(result).toEqual(kinds.map((kind) => [`nuvra-audio://${kind}`, 4, true]))
  })

  test('plays audio without a click, and while the window is hidden', async () => {
    window.shell.hide()
    await eventually(async () => expect(await window.page('document.hidden')).toBe(true))
    // Uses `tone.wav`, which the previous test creates. Without permission to play, `play()` would
    // fail or the clock of the AudioContext would stay at 0, and the loop that waits for both
    // clocks to pass 1 second would not end.
    const result = await window.page(`(async () => {
      const tones = new AudioContext()
      const player = document.createElement('audio')
      player.setAttribute('src', nuvra.media.url('wav'))
      await player.play()
      let ticks = 0
      const timer = setInterval(() => ticks++, 500)
      const wait = (time) => new Promise((resolve) => setTimeout(resolve, time))
      await wait(3000)
      clearInterval(timer)
      while (Math.min(tones.currentTime, player.currentTime) <= 1) await wait(100)
      player.pause()
      return ticks
    })()`)
    // A timer of 500 ms fires about 5 or 6 times in 3000 ms. The low limit leaves room for a slow
    // machine, but fails if timers nearly stop in a hidden window.
    expect(result).toBeGreaterThan(2)
    window.shell.show()
  })

  test('lets the user pick files, and choose where to save a new one', async () => {
    /** Presses the keys until the dialog closes. */
    const answer = async (title: string, ...keys: string[]) => {
      const find = ['--onlyvisible', '--name', title]
      let dialog = await display.run('xdotool', 'search', '--sync', ...find)
      while (dialog) {
        // The dialog may ignore keys right after it appears, so they are sent again every 200 ms.
        // It may also close between the search and the key press, and that error does not matter.
        await display.run('xdotool', 'windowfocus', dialog, 'key', ...keys).catch(() => {})
        await sleep(200)
        // Without `--sync`, a search that finds nothing fails at once. The empty string then ends
        // the loop.
        dialog = await display.run('xdotool', 'search', ...find).catch(() => '')
      }
    }
    // Not awaited yet, because the promise is only settled after the dialog has been answered
    // below.
    const picked = window.shell.pickFiles({
      title: 'Add audio',
      filterName: 'Audio',
      extensions: ['mp3', 'ogg'],
    })
    await answer('Add audio', 'ctrl+a', 'Return')
    expect(await picked).toEqual(['Rain.MP3', 'Wind.ogg'].map((name) => join(home, 'Music', name)))

    // The address of the blob is revoked right after the click, so the download must work even
    // though the page has already released it.
    await window.page(`{
      const link = document.createElement('a')
      link.href = URL.createObjectURL(new Blob(['a;b']))
      link.download = 'tasks.csv'
      link.click()
      URL.revokeObjectURL(link.href)
    }`)
    await answer('Save file', 'Return')
    await eventually(() => expect(readFileSync(join(home, 'tasks.csv'), 'utf8')).toBe('a;b'))
  })

  test('shows notifications and reports which one was clicked', async () => {
    const clicks = [vi.fn(), vi.fn()] as const
    // Must come before dunst is started: without a notification service, `notify` resolves to
    // false.
    expect(await window.shell.notify({ title: 'Nobody shows this', body: '' })).toBe(false)
    await startService('org.freedesktop.Notifications', 'dunst')
    const titles = ['Call <Ada> & Bob', 'Water the plants']
    for (const [index, title] of titles.entries()) {
      const notice = { title, body: '5 < 6 & 7', onClick: () => void clicks[index]?.() }
      expect(await window.shell.notify(notice)).toBe(true)
    }
    await display.run('dunstctl', 'action')
    await eventually(() => expect(clicks[0]).toHaveBeenCalledOnce())
    expect(clicks[1]).not.toHaveBeenCalled()
    // Clears the screen, so that the next action can only reach the notification of the page.
    await display.run('dunstctl', 'close-all')

    window.shell.hide()
    await window.page(
      `(clicked = 0, new Notification('Habits', { tag: 'habits' }).onclick = () => clicked++)`,
    )
    // The notification of the page may not have arrived yet, so the action is repeated until the
    // click is counted.
    await eventually(async () => {
      await display.run('dunstctl', 'action')
      expect(await window.page('clicked')).toBe(1)
    })
    // The window was hidden above, so the click must have brought it back.
    expect(window.shell.state().visible).toBe(true)
  })

  test('shows a tray icon with a menu until the host removes it', async () => {
    const icon = join(home, 'blue.png')
    await display.run(
      'ffmpeg',
      '-loglevel',
      'error',
      '-f',
      'lavfi',
      '-i',
      'color=0x2060a0:s=32x32,format=rgb24',
      '-frames:v',
      '1',
      icon,
    )
    const tray = { icon, tooltip: 'Nuvra', onClick: vi.fn(), items: [] }
    const open = { id: 'open', label: 'Open Nuvra', onSelect: vi.fn() }
    const quit = { id: 'quit', label: 'Quit Nuvra', onSelect: vi.fn() }
    window.shell.setTray({ ...tray, items: [open, 'separator', quit] })
    const { trayChanged } = window.handlers
    // No program on the bus shows tray icons yet, so the host is told that the icon is not
    // visible.
    await eventually(() => expect(trayChanged).toHaveBeenLastCalledWith(false))
    // Plays the part of the panel: it reads the icon and the menu, activates the icon, clicks the
    // third entry and reports when the item leaves the bus. `idle_add` lets the registration be
    // answered before the script makes blocking calls to the same program.
    const next = runFakeService(`
      const bus = Gio.bus_get_sync(Gio.BusType.SESSION, null)
      const say = (value) => print(JSON.stringify(value))
      const call = (name, path, type, method, form, values) =>
        bus.call_sync(name, path, type, method, new GLib.Variant(form, values), null, 0, -1, null).recursiveUnpack()
      const watcher = Gio.DBusExportedObject.wrapJSObject(
        '<node><interface name="org.kde.StatusNotifierWatcher"><method name="RegisterStatusNotifierItem">' +
        '<arg type="s" direction="in"/></method></interface></node>',
        { RegisterStatusNotifierItem: (name) => GLib.idle_add(0, () => show(name)) })
      watcher.export(bus, '/StatusNotifierWatcher')
      Gio.bus_own_name_on_connection(bus, 'org.kde.StatusNotifierWatcher', 0, null, null)

      const show = (name) => {
        const item = 'org.kde.StatusNotifierItem'
        const [icon] = call(name, '/StatusNotifierItem', 'org.freedesktop.DBus.Properties', 'GetAll', '(s)', [item])
        const [, [, , entries]] = call(name, icon.Menu, 'com.canonical.dbusmenu', 'GetLayout', '(iias)', [0, -1, []])
        say([icon.ToolTip[2], icon.IconPixmap.map(([width, , pixels]) => [width, pixels.length, ...pixels.slice(0, 4)])])
        say(entries.map(([, { label, type }]) => label ?? type))
        call(name, '/StatusNotifierItem', item, 'ProvideXdgActivationToken', '(s)', ['nuvra_TIME1'])
        call(name, '/StatusNotifierItem', item, 'Activate', '(ii)', [0, 0])
        const click = [entries[2][0], 'clicked', new GLib.Variant('i', 0), 0]
        call(name, icon.Menu, 'com.canonical.dbusmenu', 'Event', '(isvu)', click)
        Gio.bus_watch_name_on_connection(bus, name, 0, null, () => say('gone'))
      }`)
    // The first pixel of the blue picture, `0x2060a0`, as bytes in the order alpha, red, green,
    // blue.
    const blue = [255, 0x20, 0x60, 0xa0]
    // The icon is offered in two sizes with 4 bytes per pixel: 16 × 16 × 4 = 1024 and 32 × 32 × 4
    // = 4096.
    expect(await next()).toEqual(['Nuvra', [16, 32].map((size) => [size, size * size * 4, ...blue])])
    expect(await next()).toEqual(['Open Nuvra', 'separator', 'Quit Nuvra'])
    await eventually(() => expect(quit.onSelect).toHaveBeenCalledOnce())
    // The script activates the icon before it clicks the menu, so this call has already arrived.
    expect(tray.onClick).toHaveBeenCalledOnce()
    expect(open.onSelect).not.toHaveBeenCalled()
    await eventually(() => expect(trayChanged).toHaveBeenLastCalledWith(true))
    window.shell.setTray(null)
    expect(await next()).toBe('gone')
  })

  test('stores secrets in the key store of the desktop', async () => {
    // Without a key store, writing reports false and reading gives null, and neither throws.
    expect([await window.shell.writeSecret('key', 'a'), await window.shell.readSecret('key')]).toEqual([
      false,
      null,
    ])
    // The daemon reads the password from its input, so it unlocks the store without asking in a
    // dialog.
    const daemon = 'echo pw | gnome-keyring-daemon --foreground --unlock --components=secrets'
    await startService('org.freedesktop.secrets', 'sh', '-c', daemon)
    expect(await window.shell.writeSecret('key', 'a b=')).toBe(true)
    expect(await window.shell.readSecret('key')).toBe('a b=')
    expect(await window.shell.readSecret('other')).toBeNull()
  })

  test('reports when the machine wakes up, but not when it falls asleep', async () => {
    // Sends both signals in a row on the system bus: true before sleep, false after it.
    runFakeService(`
      const bus = Gio.bus_get_sync(Gio.BusType.SYSTEM, null)
      Gio.bus_own_name_on_connection(bus, 'org.freedesktop.login1', 0, () => {
        for (const asleep of [true, false]) {
          const values = new GLib.Variant('(b)', [asleep])
          bus.emit_signal(null, '/org/freedesktop/login1', 'org.freedesktop.login1.Manager', 'PrepareForSleep', values)
        }
      }, null)`)
    await eventually(() => expect(window.handlers.resumed).toHaveBeenCalled())
    expect(window.handlers.resumed).toHaveBeenCalledOnce()
  })

  test('follows the dark style of the desktop', async () => {
    const dark = () => window.page(`matchMedia('(prefers-color-scheme: dark)').matches`)
    expect(await dark()).toBe(false)
    // Takes the name of the portal just long enough to send one change. The flush makes sure that
    // the signal has left before the script ends.
    const choose = (scheme: number) =>
      display.run(
        'gjs',
        '-c',
        `const { Gio, GLib } = imports.gi
        const bus = Gio.bus_get_sync(Gio.BusType.SESSION, null)
        const loop = new GLib.MainLoop(null, false)
        Gio.bus_own_name_on_connection(bus, 'org.freedesktop.portal.Desktop', 0, () => {
          const values = ['org.freedesktop.appearance', 'color-scheme', new GLib.Variant('u', ${scheme})]
          bus.emit_signal(null, '/org/freedesktop/portal/desktop',
            'org.freedesktop.portal.Settings', 'SettingChanged', new GLib.Variant('(ssv)', values))
          bus.flush_sync(null)
          loop.quit()
        }, null)
        loop.run()`,
      )
    // In the setting of the portal, 1 stands for dark and 2 for light.
    await choose(1)
    await eventually(async () => expect(await dark()).toBe(true))
    await choose(2)
    await eventually(async () => expect(await dark()).toBe(false))
  })
})
