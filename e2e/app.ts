import { spawn, type ChildProcess } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { Page } from 'playwright-core'

/** Found from the project's folder, where tests and benchmarks are run: the latter are built to another place. */
const program = resolve('dist/main/index.js')

let homes = 0

/**
 * A home folder of its own, so that a test starts as a new user and touches nobody's data. It has ports of its own too:
 * of those that Nuvra looks for by itself, another file that runs at the same time may take one between two starts.
 */
export function newHome(): { folder: string; remove: () => void } {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-home-'))
  const data = join(folder, '.local', 'share', 'nuvra')
  const port = 20_000 + 200 * Number(process.env['VITEST_POOL_ID'] ?? 0) + 2 * homes++
  mkdirSync(data, { recursive: true })
  writeFileSync(join(data, 'ports.json'), JSON.stringify({ page: port, server: port + 1 }))
  return { folder, remove: () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }) }
}

export interface App {
  /** Opens the interface; works once. */
  address: string
  process: ChildProcess
  /** Ends it as Ctrl+C does, or kills it. */
  end: (signal?: 'SIGINT' | 'SIGKILL') => Promise<void>
}

/** Starts the whole of Nuvra, its server included, for a browser. */
export async function startApp(home: string, env: NodeJS.ProcessEnv = {}): Promise<App> {
  const own = { HOME: home, XDG_RUNTIME_DIR: home, XDG_DATA_HOME: '', XDG_CONFIG_HOME: '' }
  const child = spawn(process.execPath, [program, '--browser'], {
    env: { ...process.env, ...own, ...env },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const ended = new Promise<void>((resolve) => child.once('close', () => resolve()))
  const address = await new Promise<string>((resolve, reject) => {
    let output = ''
    child.stdout.on('data', (chunk) => {
      output += String(chunk)
      const found = /http:\S+/.exec(output)
      if (found) resolve(found[0])
    })
    void ended.then(() => reject(new Error(`Nuvra ended at its start. ${output}`)))
  })
  return {
    address,
    process: child,
    async end(signal = 'SIGINT') {
      child.kill(signal)
      await ended
    },
  }
}

/** Makes an account as a new user does: in the tab that "Sign in" opens, then with the code shown there. */
export async function makeAccount(page: Page, email = 'ada@example.org'): Promise<void> {
  const [tab] = await Promise.all([
    page.context().waitForEvent('page'),
    page.getByRole('button', { name: 'Sign in' }).click(),
  ])
  await tab.getByText('Create an account').click()
  // An Enter that comes before it is lost.
  await tab.getByRole('heading', { name: 'Create your account' }).waitFor()
  await tab.getByLabel('Email').fill(email)
  await tab.getByRole('textbox', { name: 'Password' }).fill('correct horse battery 9')
  await tab.keyboard.press('Enter')
  const code = await tab.getByLabel('paste it into Nuvra').inputValue()
  await tab.close()
  await page.getByPlaceholder('ABCD1234').fill(code)
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByPlaceholder('ABCD1234').waitFor({ state: 'detached' })
}

/** They would lie over what tests reach for. */
export const turnOffTips = (page: Page): Promise<void> =>
  page.getByRole('button', { name: 'Turn off tips' }).click()

/** Makes an account and waits for its workspace. */
export async function signUp(page: Page, email?: string): Promise<void> {
  await makeAccount(page, email)
  await turnOffTips(page)
}
