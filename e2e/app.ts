import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { Page } from 'playwright-core'

/**
 * Tests and benchmarks run in the project's folder. A path relative to this file would be wrong for benchmarks, which
 * are built to another folder.
 */
const program = resolve('dist/main/index.js')

/** Resolves to null if another program has this port. */
async function listen(port: number): Promise<Server | null> {
  const server = createServer().unref()
  return once(server.listen(port, '127.0.0.1'), 'listening').then(
    () => server,
    () => null,
  )
}

/**
 * Finds two free ports in a row. This process keeps the third one until it ends. That reserves the other two, which
 * another test could take while Nuvra restarts.
 */
async function reservePorts(): Promise<number> {
  for (let port = 20_000; ; port += 3) {
    const lock = await listen(port + 2)
    if (!lock) continue
    const tries = await Promise.all([listen(port), listen(port + 1)])
    for (const server of tries) server?.close()
    if (tries.every(Boolean)) return port
    lock.close()
  }
}

/** Creates an empty home folder, so that a test starts as a new user. It also sets the ports for this home. */
export async function createHome(): Promise<{ folder: string; remove: () => void }> {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-home-'))
  const data = join(folder, '.local', 'share', 'nuvra')
  const port = await reservePorts()
  mkdirSync(data, { recursive: true })
  writeFileSync(join(data, 'ports.json'), JSON.stringify({ page: port, server: port + 1 }))
  return { folder, remove: () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }) }
}

export interface App {
  /** Gives a browser access to the interface. It works only once. */
  address: string
  process: ChildProcess
  /** Stops it like Ctrl+C, or kills it. */
  stop: (signal?: 'SIGINT' | 'SIGKILL') => Promise<void>
}

/** Starts the whole of Nuvra, its server included, for a browser. `copy` is the folder of a packaged copy. */
export async function startApp(home: string, env: NodeJS.ProcessEnv = {}, copy?: string): Promise<App> {
  const own = { HOME: home, XDG_RUNTIME_DIR: home, XDG_DATA_HOME: '', XDG_CONFIG_HOME: '' }
  const [command, ...args] = copy ? [join(copy, 'nuvra')] : [process.execPath, program]
  const child = spawn(command, [...args, '--browser'], {
    env: { ...process.env, ...own, ...env },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const exited = new Promise<void>((resolve) => child.once('close', () => resolve()))
  const address = await new Promise<string>((resolve, reject) => {
    let output = ''
    child.stdout.on('data', (chunk) => {
      output += String(chunk)
      const found = /http:\S+/.exec(output)
      if (found) resolve(found[0])
    })
    void exited.then(() => reject(new Error(`Nuvra ended at its start. ${output}`)))
  })
  return {
    address,
    process: child,
    async stop(signal = 'SIGINT') {
      child.kill(signal)
      await exited
    },
  }
}

/** Creates an account like a new user: in the tab that "Sign in" opens, and then with the code from there. */
export async function createAccount(page: Page, email = 'ada@example.org'): Promise<void> {
  const [tab] = await Promise.all([
    page.context().waitForEvent('page'),
    page.getByRole('button', { name: 'Sign in' }).click(),
  ])
  await tab.getByText('Create an account').click()
  // Before this heading is there, Enter would be lost.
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

/** Tips would cover what the tests click. */
export const turnOffTips = (page: Page): Promise<void> =>
  page.getByRole('button', { name: 'Turn off tips' }).click()

/** Creates an account and waits for its workspace. */
export async function signUp(page: Page, email?: string): Promise<void> {
  await createAccount(page, email)
  await turnOffTips(page)
}
