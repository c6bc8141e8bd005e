/*
 * Checks how launches agree on one running instance, with real sockets in a temporary folder. All
 * claims come from this one test process, so a "second launch" is simply another call of `claim`
 * while the first server is still open. Claims that win must be closed, since an open server keeps
 * its socket.
 */
import { mkdtempSync, readdirSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { claimInstance, type LaunchRequest, type OnSecondLaunch } from './instance.ts'
import { userFolders } from '../shared/folders.ts'

const launched = { address: 'nuvra:?code=1', hidden: true }

function setUp() {
  const runtime = mkdtempSync(join(tmpdir(), 'nuvra-run-'))
  const folders = { ...userFolders({}), runtime }
  // The socket's name is a hash of `data`, so claims with the same value compete and claims with
  // another value do not.
  const claim = (onSecond: OnSecondLaunch, data = '/data') =>
    claimInstance({ ...folders, data }, launched, onSecond)
  return { runtime, claim }
}

test('a second launch for the same data folder passes its address on to the first', async () => {
  const { claim } = setUp()
  const received: LaunchRequest[] = []
  const onSecond = (launch: LaunchRequest) => {
    received.push(launch)
    return Promise.resolve({ invitation: 'http://here' })
  }
  const first = await claim(onSecond)
  // The second claim finds the socket in use, sends `launched` over it and gets back what
  // `onSecond` of the first one resolved to.
  expect(await claim(onSecond)).toEqual({ first: false, invitation: 'http://here' })
  expect(received).toEqual([launched])
  const elsewhere = await claim(onSecond, '/other')
  expect(elsewhere.first).toBe(true)
  for (const instance of [first, elsewhere]) if (instance.first) instance.close()
})

test('only one of many simultaneous launches after a crash keeps running', async () => {
  const { runtime, claim } = setUp()
  const first = await claim(() => Promise.resolve({ invitation: null }))
  // The name contains a hash, so a real claim is made first and the name is read from the folder,
  // where the socket is the only entry.
  const [name = ''] = readdirSync(runtime)
  if (first.first) first.close()
  await leaveStale(join(runtime, name))

  // All eight find a file that nobody listens on. One removes it under the lock and listens; the
  // others then connect to that winner and get its response.
  const all = await Promise.all(
    Array.from({ length: 8 }, () => claim(() => Promise.resolve({ invitation: null }))),
  )
  const winners = all.filter((instance) => instance.first)
  expect(winners).toHaveLength(1)
  for (const winner of winners) winner.close()
})

test('a launch waits for an instance that is quitting, and then takes its place', async () => {
  const { claim } = setUp()
  // The rejection makes the first instance destroy the connection without a response, which the
  // second launch takes as "no-response" and tries again.
  const first = await claim(() => Promise.reject(new Error('ending')))
  // The first attempt fails at about 0 ms and the next follows 250 ms later, so closing at 100 ms
  // frees the socket in between.
  setTimeout(() => first.first && first.close(), 100)
  const second = await claim(() => Promise.resolve({ invitation: null }))
  expect(second.first).toBe(true)
  if (second.first) second.close()
})

/** Leaves the socket of a process that was killed: the file exists, but nothing listens on it. */
async function leaveStale(path: string) {
  // Closing a server deletes the socket file at the path it listened on. Renaming the file before
  // that makes the close miss it, so it stays behind with no listener.
  const { renameSync } = await import('node:fs')
  const server = createServer()
  await new Promise<void>((resolve) => server.listen(`${path}.x`, resolve))
  renameSync(`${path}.x`, path)
  await new Promise((resolve) => server.close(resolve))
}
