import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { startLocalServer } from '../src/main/server.ts'
import { noDisplay, processesUnder, startDisplay } from '../test/display.ts'
import { report } from './tools/report.ts'

const RUNS = 7
/** The window has painted once it is brighter than this. The empty screen and an empty window are darker. */
const MIN_BRIGHTNESS = 40
/** A few pixels inside the window, which opens in the middle of the screen. */
const CAPTURED_AREA = ['-video_size', '8x8', '-grab_x', '600', '-grab_y', '180']

/** Returns the memory of a process in megabytes. Memory that processes share is divided among them. */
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
    ...CAPTURED_AREA,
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
  const waitUntil = async ({ painted }: { painted: boolean }) => {
    while (brightness > MIN_BRIGHTNESS !== painted) await sleep(2)
  }

  const times: number[] = []
  let memory = 0
  process.env['NUVRA_API_URL'] = server.address
  for (let run = 0; run < RUNS; run++) {
    const start = performance.now()
    const host = display.start(process.execPath, resolve('dist/main/index.js'))
    await waitUntil({ painted: true })
    times.push(performance.now() - start)
    await sleep(1500)
    memory = Math.max(
      memory,
      processesUnder(host.pid ?? 0).reduce((sum, child) => sum + memoryOf(child), 0),
    )
    host.kill('SIGTERM')
    await once(host, 'exit')
    await waitUntil({ painted: false })
  }
  await server.stop()
  await display.stop()
  times.sort((a, b) => a - b)
  const [best = 0, median = 0] = [times[0], times[Math.floor(RUNS / 2)]]
  report('window from start to first paint', `${Math.round(median)} ms, at best ${Math.round(best)} ms`)
  report('memory of the window', `${Math.round(memory)} MB`)
}

if (!noDisplay) await measure()
