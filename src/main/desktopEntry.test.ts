/*
 * Runs the desktop entry code against real files in a new temporary folder and reads the written
 * nuvra.desktop back to check its lines. The menu entry and the login item have the same file
 * name, so in one folder each finds what the other has left, including the stored server
 * variables. The steps of a test build on that file, so their order matters. One test starts a
 * small program through GIO to check that the quoting survives a real launch.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { createLoginItem, registerApplication, usesSameServer, type ServerVariables } from './desktopEntry.ts'

// Without a PATH the desktop's own tools are not found. They would change the settings of the developer.
beforeEach(() => {
  // registerApplication ignores the errors of execFile, so a tool that is not found does not fail
  // a test.
  vi.stubEnv('PATH', '')
  return () => vi.unstubAllEnvs()
})

function setUp() {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-desktop-'))
  // belongsToOther asks just whether this file exists, so it can be empty.
  const program = join(folder, 'nuvra')
  writeFileSync(program, '')
  // The space, "$" and "%" in the path force quotes, and the "%" also makes withVariables put "sh
  // -c" before the command.
  const launch = { command: ['/opt/my $apps/100%/nuvra'], program, icon: '/icon.png', variables: {} }
  const read = () => readFileSync(join(folder, 'entries', 'nuvra.desktop'), 'utf8')
  // The entries folder does not exist until replaceFile creates it for the first entry. Before
  // that, read throws, which the tests use as proof that there is no entry.
  return { folder: join(folder, 'entries'), launch, program, read }
}

test('the login item starts Nuvra hidden, and is off if the desktop has disabled it', () => {
  const { folder, launch, read } = setUp()
  const item = createLoginItem(folder, launch)
  expect(item.get()).toBe(false)
  item.set(true)
  expect(item.get()).toBe(true)
  // In a desktop entry "%%" stands for "%", and "\\$" in quotes for "$".
  expect(read()).toContain(
    String.raw`Exec=sh -c "exec \\"\\$0\\" \\"\\$@\\"" "/opt/my \\$apps/100%%/nuvra" --hidden`,
  )
  // The file still exists here, so get has to look at its lines too.
  writeFileSync(join(folder, 'nuvra.desktop'), `${read()}Hidden=true\n`)
  expect(item.get()).toBe(false)
  item.set(false)
  expect(() => read()).toThrow()
})

test('a login item that cannot be written is reported as off', () => {
  const { launch, program } = setUp()
  // The parent of this folder is a plain file, so mkdirSync fails in replaceFile. The error stops
  // in set, and get then finds no text.
  const item = createLoginItem(join(program, 'autostart'), launch)
  item.set(true)
  expect(item.get()).toBe(false)
})

test('only an installed copy replaces the menu entry of another copy that still exists', () => {
  const { folder, launch, program, read } = setUp()
  registerApplication(folder, launch, true)
  expect(read()).toContain('MimeType=x-scheme-handler/nuvra;')
  // No file with this name is ever created, so this copy counts as deleted once an entry names it.
  const other = { ...launch, command: ['other'], program: `${program}-gone` }
  // The entry names a program that exists, and this copy is not installed, so nothing is written.
  registerApplication(folder, other, false)
  expect(read()).toContain(`Program=${program}\n`)
  registerApplication(folder, other, true)
  expect(read()).toContain(`Program=${program}-gone\n`)
  // Now the entry names the missing program, so even a copy that is not installed may replace it.
  registerApplication(folder, launch, false)
  expect(read()).toContain(`Program=${program}\n`)
})

test('a start updates the login item, but neither creates one nor takes that of another copy', () => {
  const { folder, launch, program, read } = setUp()
  const update = (changes: object, installed = false) =>
    createLoginItem(folder, { ...launch, ...changes }).update(installed)
  update({})
  expect(() => read()).toThrow()
  createLoginItem(folder, launch).set(true)
  // The new variable changes the Exec line, and that difference is what makes update write the
  // entry again.
  update({ variables: { NUVRA_API_URL: 'https://nuvra.example.com' } })
  expect(read()).toContain('Exec=env NUVRA_API_URL=https://nuvra.example.com ')
  writeFileSync(join(folder, 'nuvra.desktop'), `${read()}X-GNOME-Autostart-Delay=5\n`)
  // This start has no variables, but the stored ones are merged in. The Exec line comes out the
  // same, so the file and the added line stay untouched.
  update({})
  expect(read()).toContain('Delay=5')
  const other = { command: ['other'], program: `${program}-newer` }
  update(other)
  expect(read()).toContain(`Program=${program}\n`)
  // An installed copy takes the entry over, yet the server stored by the earlier copy stays in it.
  update(other, true)
  expect(read()).toContain('Exec=env NUVRA_API_URL=https://nuvra.example.com other --hidden')
  writeFileSync(join(folder, 'nuvra.desktop'), `${read()}Hidden=true\n`)
  // A disabled entry counts as off, so update leaves it alone even for an installed copy.
  update({}, true)
  expect(read()).toContain('other --hidden')
})

test('entries keep their server when there is no room for new ones', () => {
  // The later registration has no server of its own but finds a stored one, and would print a
  // message about it.
  vi.spyOn(console, 'log').mockReturnValue()
  const { folder, launch, read } = setUp()
  const withServer = { ...launch, variables: SERVER }
  registerApplication(folder, withServer, true)
  const old = read()
  // Files of this process can no longer grow, as on a full disk.
  const limit = (size: string) =>
    execFileSync('/usr/bin/prlimit', [`--pid=${process.pid}`, `--fsize=${size}:`])
  // The colon after the size sets just the soft limit, which the process can raise again
  // afterwards. Ten bytes are too few for an entry.
  limit('10')
  try {
    // The new icon changes the text. Without a change registerApplication would return before it
    // writes, and the test would prove nothing.
    registerApplication(folder, { ...launch, icon: '/new.png' }, true)
    createLoginItem(folder, { ...launch, icon: '/new.png' }).set(true)
  } finally {
    // The limit holds for the whole process, so it must go even if a step above throws.
    limit('unlimited')
  }
  expect(read()).toBe(old)
})

const GJS = '/usr/bin/gjs'
const LAUNCH = 'imports.gi.Gio.DesktopAppInfo.new_from_filename(ARGV[0]).launch([], null)'

test.skipIf(!existsSync(GJS)).each([{}, { NUVRA_AUTH_URL: `https://nuvra.test/?a=%20"'$HOME\\` }])(
  'the desktop can start Nuvra from any folder, with the variables %j',
  async (variables) => {
    const { folder, launch } = setUp()
    const place = join(folder, `My "own" $HOME \`x\` & 100%u it's = é`)
    const program = join(place, 'nuvra')
    const output = join(place, 'output')
    mkdirSync(place, { recursive: true })
    // The program writes the variable and its arguments to a file beside itself, which it finds
    // through its own path.
    writeFileSync(program, '#!/bin/sh\necho "$NUVRA_AUTH_URL $*" > "${0%/*}/output"\n', { mode: 0o755 })
    const start = () => {
      // An old output would end the wait below before the new start has written anything.
      rmSync(output, { force: true })
      // The entries need "env" and "sh", which the empty PATH of these tests would hide.
      const env = { ...process.env, PATH: '/usr/bin:/bin' }
      execFileSync(GJS, ['-c', LAUNCH, join(folder, 'nuvra.desktop')], { env, stdio: 'pipe' })
      // The launch does not wait for the program. The line break at the end shows that the whole
      // line has arrived.
      return vi.waitFor(() => expect(readFileSync(output, 'utf8')).toMatch(/\n$/), 10_000)
    }
    const own = { ...launch, command: [program], variables }
    const address = variables.NUVRA_AUTH_URL ?? ''
    // If the path of the entries folder is plain, this entry starts the wrapper script, while the
    // login item below has the quoted command in its Exec line. So both ways of quoting are tried.
    registerApplication(folder, own, true)
    await start()
    expect(readFileSync(output, 'utf8')).toBe(`${address} \n`)
    createLoginItem(folder, own).set(true)
    await start()
    expect(readFileSync(output, 'utf8')).toBe(`${address} --hidden\n`)
  },
)

/**
 * The tables below read this while the module loads, so it must stand above them.
 */
const SERVER = { NUVRA_API_URL: 'https://nuvra.example.com' }

// Each row lists the variables of successive starts and the stored text after the last one. In the
// fourth row the second start names a server, so the old sign-in page is dropped but the
// certificate stays. In the last row the empty address is filtered out, which leaves nothing to
// store.
test.each<[string, ServerVariables[], string]>([
  ['no variables', [{}], ''],
  ['a server', [SERVER], 'NUVRA_API_URL=https%3A%2F%2Fnuvra.example.com'],
  ['a server, then nothing', [SERVER, {}], 'NUVRA_API_URL=https%3A%2F%2Fnuvra.example.com'],
  [
    'a server with a sign-in page and a certificate, then another server',
    [
      { ...SERVER, NUVRA_AUTH_URL: 'https://a.test', NODE_EXTRA_CA_CERTS: '/ca.pem' },
      { NUVRA_API_URL: 'http://b' },
    ],
    'NUVRA_API_URL=http%3A%2F%2Fb&NODE_EXTRA_CA_CERTS=%2Fca.pem',
  ],
  ['a server, then an empty address', [SERVER, { NUVRA_API_URL: '' }], ''],
])('both entries choose the right server after %s', (_name, starts, expected) => {
  vi.spyOn(console, 'log').mockReturnValue()
  const { folder, launch, read } = setUp()
  const variables = () => /^X-Nuvra-Variables=(.*)$/m.exec(read())?.[1] ?? ''
  for (const variables of starts) registerApplication(folder, { ...launch, variables }, false)
  expect(variables()).toBe(expected)
  // Clears the variables that the menu entry has stored in the same file. Otherwise the login item
  // would begin with them.
  writeFileSync(join(folder, 'nuvra.desktop'), '')
  for (const variables of starts) createLoginItem(folder, { ...launch, variables }).set(true)
  expect(variables()).toBe(expected)
})

// The first set belongs to the running Nuvra, the second to the new start. Slashes at the end are
// ignored. An empty address is still a choice, so it differs from a remote server. In the last row
// no server runs remotely, so just the address would count, and none is given.
test.each<[string, ServerVariables, ServerVariables, boolean]>([
  ['without a choice', SERVER, {}, true],
  ['with the same address', SERVER, { NUVRA_API_URL: 'https://nuvra.example.com/' }, true],
  ['with another address', {}, SERVER, false],
  ['with an empty address', SERVER, { NUVRA_API_URL: '' }, false],
  ['with a new certificate', SERVER, { ...SERVER, NODE_EXTRA_CA_CERTS: '/ca.pem' }, false],
  ['with a certificate that a local server does not need', {}, { NODE_EXTRA_CA_CERTS: '/ca.pem' }, true],
])('a second start %s', (_name, running, chosen, isSame) => {
  expect(usesSameServer(running, chosen)).toBe(isSame)
})
