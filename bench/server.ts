/*
 * One script plays both sides of a load test, and its last line chooses the side from the
 * arguments. The parent forks the same script with a database path in a fresh temporary folder.
 * The child starts the server, signs up an account and sends back one `Ready` message, which the
 * parent needs before it can open its connections. The parent then measures sustained load and
 * single large requests, and ends the child by disconnecting the channel between them.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { performance } from 'node:perf_hooks'
import { createServer } from '../src/server/app.ts'
import { createMailer } from '../src/server/mail/mailer.ts'
import { signUp } from '../src/server/testing.ts'
import { connect, type HttpResponse } from './tools/connection.ts'
import { report } from './tools/report.ts'

interface Ready {
  port: number
  access: string
  page: string
}

const SERVE = '--serve'
/**
 * Also the number of requests under way at once, since each connection waits for its response
 * before it sends again.
 */
const CONNECTIONS = 32

/** Runs in its own process, as the server does for users. */
async function serve(file: string) {
  const app = await createServer({ file, mailer: createMailer(dirname(file), {}) })
  const { access, send } = await signUp(app)
  const { body } = await send<{ pages: { id: string; typeId: string }[] }[]>('GET', '/api/spaces/')
  const page = body.flatMap(({ pages }) => pages).find(({ typeId }) => typeId === 'tasks')?.id ?? ''
  // Port 0 lets the system pick a free port, which is then read from the address that `listen`
  // returns.
  const port = Number(new URL(await app.listen({ host: '127.0.0.1', port: 0 })).port)
  // Sent last, because the parent connects as soon as this message arrives.
  process.send?.({ port, access, page } satisfies Ready)
  // The channel also closes if the parent dies, so the child does not outlive it.
  process.once('disconnect', () => void app.close().then(() => process.exit()))
}

const task = (index: number) => ({
  title: `Answer letter number ${index}`,
  notes: 'Someone wrote two pages by hand, so a line will not do.',
  status: index % 3 ? 'todo' : 'done',
  priority: 'medium',
  tags: ['people', 'errand'],
  due_date: '2026-03-10',
  effort_minutes: 20,
  subtasks: [{ id: 's-1', title: 'Find the envelope', done: true }],
  reminders: ['2026-03-10T09:00'],
  created_at: new Date(Date.UTC(2026, 0, 1) + index).toISOString(),
})

async function measure() {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-bench-'))
  const server = fork(process.argv[1] ?? '', [SERVE, join(folder, 'bench.sqlite')])
  try {
    const [{ port, access, page }] = (await once(server, 'message')) as [Ready]
    const connections = await Promise.all(
      Array.from({ length: CONNECTIONS }, () => connect(port, { authorization: `Bearer ${access}` })),
    )
    const [first] = connections
    if (!first) return

    /** Each connection sends its next request as soon as it has received a response. */
    async function measureLoad(
      name: string,
      seconds: number,
      nextRequest: (count: number) => [string, string, object?],
    ) {
      const times: number[] = []
      // Shared by all connections, so each request gets a number of its own.
      let count = 0
      const begin = performance.now()
      const end = begin + seconds * 1000
      await Promise.all(
        connections.map(async ({ send }) => {
          while (performance.now() < end) {
            const start = performance.now()
            const { status } = await send(...nextRequest(count++))
            if (status !== 200) throw new Error(`${name}: the server responded with ${status}`)
            times.push(performance.now() - start)
          }
        }),
      )
      // A run without a name only warms up the server.
      if (!name) return
      // Requests begun just before `end` finish after it, so the rate uses the time that really
      // passed.
      const elapsed = (performance.now() - begin) / 1000
      times.sort((a, b) => a - b)
      // With 200 times this takes index 198, the second slowest.
      const slow = times[Math.floor(times.length * 0.99)] ?? 0
      report(name, `${Math.round(times.length / elapsed)}/s, 99 % within ${slow.toFixed(1)} ms`)
    }

    // Stops the clock once the whole body is there, so parsing it is not counted, but turning the
    // request into JSON is.
    async function measureOnce(name: string, request: () => Promise<HttpResponse>) {
      const start = performance.now()
      const { status, body } = await request()
      if (status !== 200) throw new Error(`${name}: the server responded with ${status}`)
      report(name, `${Math.round(performance.now() - start)} ms`)
      return JSON.parse(body) as { id: string }[]
    }

    const replace = (tasks: object[]) => first.send('PUT', `/api/tasks/bulk/?page=${page}`, { tasks })
    const hundred = JSON.parse(
      (await replace(Array.from({ length: 100 }, (_, index) => task(index)))).body,
    ) as {
      id: string
    }[]
    const list: [string, string] = ['GET', `/api/tasks/?page=${page}`]
    // Goes round the hundred rows: count 250 patches row 50 with the title "Answer letter 250".
    const update = (count: number): [string, string, object] => [
      'PATCH',
      `/api/tasks/${hundred[count % 100]?.id ?? ''}/`,
      { title: `Answer letter ${count}` },
    ]
    await measureLoad('', 1, update)
    await measureLoad('update of one row', 4, update)
    await measureLoad('list of 100 rows', 4, () => list)

    const many = Array.from({ length: 10_000 }, (_, index) => task(index))
    await measureOnce('10,000 rows put in place of 100', () => replace(many))
    await measureOnce('10,000 rows in another order', () => replace(many.toReversed()))
    await measureOnce('list of 10,000 rows', () => first.send(...list))
    for (const { close } of connections) close()
  } finally {
    // Makes the child close its server and exit. The folder holds its database, so it is removed
    // only after that.
    server.disconnect()
    await once(server, 'exit')
    rmSync(folder, { recursive: true })
  }
}

if (process.argv[2] === SERVE) await serve(process.argv[3] ?? ':memory:')
else await measure()
