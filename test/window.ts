import { mkdtempSync } from 'node:fs'
import { join } from 'node:path'
import { build } from 'vite'
import { vi } from 'vitest'
import { windowScript } from '../scripts/build.js'
import { startNativeShell } from '../src/shell/native/index.ts'
import type { ShellHandlers, WindowOptions } from '../src/shell/port.ts'
import type { Display } from './display.ts'

/** Waits for another program, which may take long on a busy machine. */
export const eventually = <Result>(check: () => Result | Promise<Result>) =>
  vi.waitFor(check, { timeout: 30_000, interval: 30 })

/** A page that evaluates the expressions of a test. They and their results travel over the bridge itself. */
const PAGE = `<!doctype html>
<meta http-equiv="content-security-policy" content="default-src 'self'; script-src 'self' 'unsafe-inline' 'unsafe-eval';
  style-src 'self' 'unsafe-inline'; img-src 'self' data: blob:; media-src 'self' nuvra-audio: blob: AUDIO">
<style>
  html { background: #204060; height: 100%; color: white } body { margin: 0; overflow: hidden }
  header { height: 44px; --app-region: drag } button { --app-region: no-drag }
  main { height: calc(100vh - 44px); overflow-y: scroll } main div { height: 300vh }
  ::-webkit-scrollbar { width: 10px } ::-webkit-scrollbar-thumb { background: #305070 }
</style>
<header><button>Button</button></header>
<main><div></div></main>
<script>
  nuvra.auth.onSignInFailed(async (question) => {
    const answer = await (async () => (0, eval)(question))().then((value) => ({ value }), (error) => ({ error: String(error) }))
    nuvra.auth.set(JSON.stringify(answer))
  })
  nuvra.auth.clear()
</script>`

export type TestWindow = Awaited<ReturnType<typeof openTestWindow>>

interface Given extends Partial<WindowOptions> {
  dataFolder?: string
  audioBase?: string
}

/** Builds the script of the window from the current code, and returns its path. */
export async function buildWindowScript({ home }: Display) {
  await build({ ...windowScript, build: { ...windowScript.build, outDir: join(home, 'shell') } })
  return join(home, 'shell', 'shell.js')
}

export async function openTestWindow({ home }: Display, given: Given = {}) {
  const { dataFolder = mkdtempSync(join(home, 'data-')), audioBase = 'http://127.0.0.1:9/', ...look } = given
  const body = PAGE.replace('AUDIO', new URL(audioBase).origin)
  const answers: ((text: string) => void)[] = []
  let loaded = () => {}
  const firstLoad = new Promise<void>((resolve) => (loaded = resolve))
  const handlers = {
    call: vi.fn<ShellHandlers['call']>(() => Promise.resolve(true)),
    page: {
      audioBase,
      apiBase: () => 'http://127.0.0.1:9',
      read: (path: string) => Promise.resolve(path === '/' ? { type: 'text/html', body } : null),
    },
    navigate: vi.fn<ShellHandlers['navigate']>(({ from, to }) => (from === to ? 'allow' : 'stop')),
    closeRequested: vi.fn(),
    maximizedChanged: vi.fn(),
    trayChanged: vi.fn(),
    resumed: vi.fn(),
    lastTabClosed: vi.fn(),
    ended: vi.fn(),
  }
  const call: ShellHandlers['call'] = (operation, args) => {
    if (operation === 'auth:clear') loaded()
    if (operation !== 'auth:set') return handlers.call(operation, args)
    answers.shift()?.(args[0] as string)
    return Promise.resolve(true)
  }
  const shell = await startNativeShell(
    { ...handlers, call },
    {
      dataFolder,
      script: join(home, 'shell', 'shell.js'),
    },
  )
  await shell.open({
    width: 1280,
    height: 800,
    minWidth: 1024,
    minHeight: 640,
    background: '#171717',
    icon: join(import.meta.dirname, '../resources/icon.png'),
    hidden: false,
    ...look,
  })
  await firstLoad
  return {
    shell,
    handlers,
    dataFolder,
    /** Evaluates an expression in the page, and resolves to its awaited value. */
    async page(expression: string): Promise<unknown> {
      const answer = new Promise<string>((resolve) => answers.push(resolve))
      shell.emit('auth:sign-in-failed', expression)
      const { value, error } = JSON.parse(await answer) as { value?: unknown; error?: string }
      if (error !== undefined) throw new Error(error)
      return value
    },
  }
}
