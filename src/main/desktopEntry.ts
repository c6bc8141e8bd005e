import { execFile } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { replaceFile } from './files.ts'

const NAME = 'nuvra.desktop'
const ENTRY_MODE = 0o644
/** Arguments that need no quotes. `xdg-open` treats quotes as part of the program's name. */
const PLAIN = /^[\w./+:@=-]+$/

/**
 * The variables that decide which server Nuvra uses and trusts. The desktop doesn't know them, so its entries pass them
 * on. An empty one removes the variable from the entries.
 */
export type ServerVariables = Partial<
  Record<'NUVRA_API_URL' | 'NUVRA_AUTH_URL' | 'NODE_EXTRA_CA_CERTS', string>
>

export function serverVariables(env: NodeJS.ProcessEnv): ServerVariables {
  const { NUVRA_API_URL, NUVRA_AUTH_URL, NODE_EXTRA_CA_CERTS } = env as ServerVariables
  return {
    ...(NUVRA_API_URL !== undefined && { NUVRA_API_URL }),
    ...(NUVRA_AUTH_URL !== undefined && { NUVRA_AUTH_URL }),
    // The desktop starts Nuvra in another folder.
    ...(NODE_EXTRA_CA_CERTS !== undefined && {
      NODE_EXTRA_CA_CERTS: NODE_EXTRA_CA_CERTS && resolve(NODE_EXTRA_CA_CERTS),
    }),
  }
}

/** Whether the Nuvra that is `running` uses the server that a second start has `chosen`, if it has chosen one. */
export function usesSameServer(running: ServerVariables, chosen: ServerVariables): boolean {
  // The certificate and the sign-in page of a remote server do not matter to a local one.
  const { NUVRA_API_URL } = chosen
  const relevant = running.NUVRA_API_URL ? chosen : { ...(NUVRA_API_URL !== undefined && { NUVRA_API_URL }) }
  const bare = (address = '') => address.replace(/\/+$/, '')
  return Object.entries(relevant).every(
    ([name, value]) => bare(value) === bare(running[name as keyof ServerVariables]),
  )
}

/** How the desktop starts this copy of Nuvra. */
export interface Launch {
  command: string[]
  /** If this file no longer exists, this copy has been deleted. */
  program: string
  icon: string
  /** The variables that this start was given. */
  variables: ServerVariables
}

export interface LoginItem {
  set(enabled: boolean): void
  get(): boolean
}

/** The autostart entry, which starts Nuvra hidden when the user logs in. */
export function createLoginItem(folder: string, launch: Launch) {
  const file = join(folder, NAME)
  const newText = () => entryText(withVariables(launch, readText(file)), ['--hidden'])
  const item = {
    set(enabled: boolean) {
      try {
        if (enabled) replaceFile(file, newText(), ENTRY_MODE)
        else rmSync(file, { force: true })
      } catch {
        // The folder cannot be written to. Callers notice this through `get`.
      }
    },
    get(): boolean {
      const text = readText(file)
      return text !== null && !/^(Hidden=true|X-GNOME-Autostart-enabled=false)\s*$/m.test(text)
    },
    /** Makes the entry, if there is one, start this copy with its server, by the same rule as the menu's entry. */
    update(installed: boolean) {
      if (!item.get() || belongsToOther(readText(file), launch, installed)) return
      // The desktop may have added lines of its own, so an entry that starts the right program stays as it is.
      if (commandIn(readText(file)) !== commandIn(newText())) item.set(true)
    },
  }
  return item
}

const commandIn = (entry: string | null) => /^Exec=.*$/m.exec(entry ?? '')?.[0]

/** Whether an entry starts another copy that still exists. An installed copy may replace it all the same. */
function belongsToOther(entry: string | null, launch: Launch, installed: boolean): boolean {
  const program = /^X-Nuvra-Program=(.*)$/m.exec(entry ?? '')?.[1]
  return !installed && !!program && program !== launch.program && existsSync(program)
}

/**
 * Adds Nuvra to the desktop's menu and makes it the program for `nuvra:` addresses. Only an `installed` copy replaces
 * the entry of another copy that still exists.
 */
export function registerApplication(folder: string, launch: Launch, installed: boolean): void {
  const present = readText(join(folder, NAME))
  if (belongsToOther(present, launch, installed)) return
  const full = withVariables(launch, present)
  const server = full.variables.NUVRA_API_URL
  if (server && launch.variables.NUVRA_API_URL === undefined) {
    console.log(
      `The desktop's menu still opens Nuvra with the server ${server}. To change that, start Nuvra once with NUVRA_API_URL= (empty).`,
    )
  }
  const wrapper = join(folder, 'nuvra')
  const needsWrapper = PLAIN.test(wrapper) && !full.command.every((argument) => PLAIN.test(argument))
  const command = needsWrapper ? [wrapper] : full.command
  const text = entryText({ ...full, command }, ['%u'], 'MimeType=x-scheme-handler/nuvra;')
  const script = needsWrapper ? wrapperScript(full) : null
  if (present === text && (!script || readText(wrapper) === script)) return
  try {
    if (script) replaceFile(wrapper, script, 0o755)
    replaceFile(join(folder, NAME), text, ENTRY_MODE)
  } catch {
    return
  }
  const ignore = () => {}
  execFile('update-desktop-database', [folder], ignore)
  execFile('xdg-mime', ['default', NAME, 'x-scheme-handler/nuvra'], ignore)
}

/**
 * Adds the variables to the command: those of this start, and those that the entry has already. Otherwise a start in a
 * terminal without them would make the icon open another, empty Nuvra.
 */
function withVariables(launch: Launch, entry: string | null): Launch {
  const stored = new URLSearchParams(/^X-Nuvra-Variables=(.*)$/m.exec(entry ?? '')?.[1])
  // The old sign-in page belongs to the old server.
  if (launch.variables.NUVRA_API_URL !== undefined) stored.delete('NUVRA_AUTH_URL')
  const all = Object.entries({ ...Object.fromEntries(stored), ...launch.variables }).filter(
    ([, value]) => value,
  )
  const variables = all.length > 0 ? ['env', ...all.map(([name, value]) => `${name}=${value}`)] : []
  // `env` takes a program with "=" in its path for a variable, and GNOME does not find one with "%".
  const shell = launch.command.some((argument) => /[=%]/.test(argument)) ? ['sh', '-c', 'exec "$0" "$@"'] : []
  const command = [...variables, ...shell, ...launch.command]
  return { ...launch, command, variables: Object.fromEntries(all) }
}

function entryText(launch: Launch, args: string[], ...more: string[]): string {
  const variables = new URLSearchParams(launch.variables).toString()
  return [
    '[Desktop Entry]',
    'Type=Application',
    'Name=Nuvra',
    'Comment=Plan your days, projects and money in one place',
    `Exec=${[...launch.command.map(quoted), ...args].join(' ')}`,
    `Icon=${launch.icon}`,
    'Terminal=false',
    'Categories=Office;Calendar;ProjectManagement;',
    'StartupWMClass=nuvra',
    `X-Nuvra-Program=${launch.program}`,
    ...(variables ? [`X-Nuvra-Variables=${variables}`] : []),
    ...more,
    '',
  ].join('\n')
}

function wrapperScript({ command }: Launch): string {
  const quoted = command.map((argument) => `'${argument.replaceAll("'", "'\\''")}'`)
  return `#!/bin/sh\nexec ${quoted.join(' ')} "$@"\n`
}

/** Escapes twice: for the command line, and for the desktop entry, which has its own escapes. */
function quoted(argument: string): string {
  if (PLAIN.test(argument)) return argument
  const inner = argument.replace(/[\\"`$]/g, '\\$&').replaceAll('%', '%%')
  return `"${inner.replaceAll('\\', '\\\\')}"`
}

function readText(file: string): string | null {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return null
  }
}
