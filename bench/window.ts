import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { startLocalServer } from '../src/main/server.ts'
import { noDisplay, processesUnder, startDisplay } from '../test/display.ts'
import { report } from './tools/report.ts'

const TIMES = 7
/** Brighter than the empty screen and than the window before the page paints. */
const PAINTED = 40
/** A few pixels inside the window, which opens in the middle of the screen. */
const LOOK = ['-video_size', '8x8', '-grab_x', '600', '-grab_y', '180']

/** Memory in megabytes, with what processes share divided among them. */
function memoryOf(process: { id: number }): number {
  const [, size] = /^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${process.id}/smaps_rollup`, 'utf8')) ?? []
  return Number(size) / 1024
}

async function measure() {
  const display = await startDisplay()
  const server = await startLocalServer({ script: resolve('dist/server/main.js'), dataFolder: display.home })
  const screen = [
    '-f',
    'x11grab',
    '-framerate',
    '60',
    '-draw_mouse',
    '0',
    ...LOOK,
    '-i',
    process.env['DISPLAY'] ?? '',
  ]
  const frames = display.start(
    'ffmpeg',
    '-loglevel',
    'error',
    ...screen,
    '-f',
    'rawvideo',
    '-pix_fmt',
    'gray',
    '-',
  )
  let brightness = 0
  frames.stdout.on('data', (frame: Buffer) => (brightness = frame.at(-1) ?? 0))
  const seen = async (painted: boolean) => {
    while (brightness > PAINTED !== painted) await sleep(2)
  }

  const times: number[] = []
  let memory = 0
  process.env['NUVRA_API_URL'] = server.address
  for (let time = 0; time < TIMES; time++) {
    const start = performance.now()
    const host = display.start(process.execPath, resolve('dist/main/index.js'))
    await seen(true)
    times.push(performance.now() - start)
    await sleep(1500)
    memory = Math.max(
      memory,
      processesUnder(host.pid ?? 0).reduce((sum, child) => sum + memoryOf(child), 0),
    )
    host.kill('SIGTERM')
    await once(host, 'exit')
    await seen(false)
  }
  await server.stop()
  await display.stop()
  times.sort((a, b) => a - b)
  const [best = 0, middle = 0] = [times[0], times[Math.floor(TIMES / 2)]]
  report('window from start to first paint', `${Math.round(middle)} ms, at best ${Math.round(best)} ms`)
  report('memory of the window', `${Math.round(memory)} MB`)
}

if (!noDisplay) await measure()
