import { execFile } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

const NAME = 'nuvra.desktop'
/** Arguments that need no quotes. `xdg-open` treats quotes as part of the program's name. */
const PLAIN = /^[\w./+:@-]+$/

/** How the desktop starts this copy of Nuvra. */
export interface Launch {
  command: string[]
  /** If this file no longer exists, this copy has been deleted. */
  program: string
  icon: string
}

export interface LoginItem {
  set(enabled: boolean): void
  get(): boolean
}

/** The autostart entry, which starts Nuvra hidden when the user logs in. */
export function createLoginItem(folder: string, launch: Launch): LoginItem {
  const file = join(folder, NAME)
  return {
    set(enabled) {
      try {
        if (enabled) write(join(folder, NAME), entryText(launch, ['--hidden']))
        else rmSync(file, { force: true })
      } catch {
        // The folder cannot be written to. Callers notice this through `get`.
      }
    },
    get() {
      const text = readText(file)
      return text !== null && !/^(Hidden=true|X-GNOME-Autostart-enabled=false)\s*$/m.test(text)
    },
  }
}

/**
 * Adds Nuvra to the desktop's menu and makes it the program for `nuvra:` addresses. Only an `installed` copy replaces
 * the entry of another copy that still exists.
 */
export function registerApplication(folder: string, launch: Launch, installed: boolean): void {
  const wrapper = join(folder, 'nuvra')
  const needsWrapper = PLAIN.test(wrapper) && !launch.command.every((argument) => PLAIN.test(argument))
  const command = needsWrapper ? [wrapper] : launch.command
  const text = entryText({ ...launch, command }, ['%u'], 'MimeType=x-scheme-handler/nuvra;')
  const present = readText(join(folder, NAME))
  if (present === text) return
  const program = present && /^X-Nuvra-Program=(.*)$/m.exec(present)?.[1]
  if (program && program !== launch.program && existsSync(program) && !installed) return
  try {
    if (needsWrapper) write(wrapper, wrapperScript(launch), 0o755)
    write(join(folder, NAME), text)
  } catch {
    return
  }
  const ignore = () => {}
  execFile('update-desktop-database', [folder], ignore)
  execFile('xdg-mime', ['default', NAME, 'x-scheme-handler/nuvra'], ignore)
}

function entryText(launch: Launch, args: string[], ...more: string[]): string {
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

function write(file: string, text: string, mode = 0o644) {
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, text, { mode })
}

function readText(file: string): string | null {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return null
  }
}
