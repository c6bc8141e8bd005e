import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { createWriteStream, existsSync, readlinkSync, renameSync, rmSync, symlinkSync } from 'node:fs'
import { mkdir, readFile, readdir, rename, rm } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { canRunHere, type Install } from './release.ts'

const run = promisify(execFile)
const FEED_MS = 30_000
const MAX_REDIRECTS = 5

/** One entry of the release feed. */
interface Release {
  version: string
  /** The address of the archive, absolute or relative to the feed. */
  url: string
  /** The archive's SHA-512 in hexadecimal digits. */
  sha512: string
}

/** Returns the release that the feed offers for this system if it is newer than `version`, otherwise null. */
export async function findUpdate(feed: string, version: string): Promise<Release | null> {
  const response = await fetchSecure(feed, AbortSignal.timeout(FEED_MS))
  if (!response.ok) throw new Error(`the release feed answered ${response.status}`)
  const offers = (await response.json()) as Record<string, Partial<Release> | undefined>
  const offer = offers[`${process.platform}-${process.arch}`]
  if (!offer) return null
  const { version: offered, url, sha512 } = offer
  if (!offered || !/^\d+\.\d+\.\d+$/.test(offered) || !url || !/^[0-9a-f]{128}$/.test(sha512 ?? '')) {
    throw new Error('the release feed is not complete')
  }
  return isNewer(offered, version)
    ? { version: offered, url: requireSecure(new URL(url, feed)).href, sha512: sha512 ?? '' }
    : null
}

/** Follows redirects, but only to addresses that `requireSecure` accepts. */
async function fetchSecure(address: string, signal: AbortSignal | null = null): Promise<Response> {
  let url = requireSecure(address)
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects++) {
    const response = await fetch(url, { redirect: 'manual', signal })
    const next = response.headers.get('location')
    if (response.status < 300 || response.status > 399 || next === null) return response
    await response.body?.cancel()
    url = requireSecure(new URL(next, url))
  }
  throw new Error(`${address} redirects too often`)
}

/** Throws unless the address uses HTTPS or is on this machine: a manipulated feed could replace the program. */
function requireSecure(address: string | URL): URL {
  const url = new URL(address)
  const here = ['127.0.0.1', 'localhost', '[::1]'].includes(url.hostname)
  if (url.protocol === 'https:' || (url.protocol === 'http:' && here)) return url
  throw new Error(`releases are read over https only, not from ${url.origin}`)
}

export function isNewer(offered: string, version: string): boolean {
  const [a, b] = [offered, version].map((text) => text.split('.').map(Number)) as [number[], number[]]
  const part = a.findIndex((number, index) => number !== b[index])
  return part !== -1 && (a[part] ?? 0) > (b[part] ?? 0)
}

/**
 * Downloads a release, checks its digest and unpacks it beside the running version. Resolves to false if the release
 * cannot run on this machine, and must not be installed.
 */
export async function downloadUpdate({ folder }: Install, release: Release): Promise<boolean> {
  const target = join(folder, 'versions', release.version)
  if (existsSync(target)) return canRunHere(target)
  const work = join(folder, '.update')
  const archive = join(work, 'archive.tar.gz')
  await rm(work, { recursive: true, force: true })
  await mkdir(work, { recursive: true })
  try {
    const response = await fetchSecure(release.url)
    if (!response.ok || !response.body) throw new Error(`the release's archive answered ${response.status}`)
    const hash = createHash('sha512')
    const digest = new Transform({
      transform(chunk: Buffer, _encoding, done) {
        hash.update(chunk)
        done(null, chunk)
      },
    })
    await pipeline(Readable.fromWeb(response.body), digest, createWriteStream(archive))
    if (hash.digest('hex') !== release.sha512)
      throw new Error('the downloaded release does not match its digest')

    await run('tar', ['-xzf', archive, '-C', work, '--no-same-owner']).catch(() => {
      // `tar` reports every single file that it cannot write.
      throw new Error('the release cannot be unpacked. Is there enough room on the disk?')
    })
    const newFolder = join(work, 'nuvra', 'versions', release.version)
    const { version: unpacked } = JSON.parse(
      await readFile(join(newFolder, 'release.json'), 'utf8'),
    ) as Release
    if (unpacked !== release.version)
      throw new Error('the downloaded release is another version than announced')
    if (!(await canRunHere(newFolder))) return false

    await rename(newFolder, target)
    return true
  } finally {
    await rm(work, { recursive: true, force: true })
  }
}

/** Deletes the versions before `downloaded`, except the running one and the one that the next start would use. */
export async function deleteOldVersions({ folder, version }: Install, downloaded: string): Promise<void> {
  const versions = join(folder, 'versions')
  const needed = [version, currentVersion(folder)]
  for (const name of await readdir(versions)) {
    if (isNewer(downloaded, name) && !needed.includes(name))
      await rm(join(versions, name), { recursive: true, force: true })
  }
}

const currentVersion = (folder: string) => basename(readlinkSync(join(folder, 'current')))

/** Lets the next start use a newer version, unless the user has unpacked an even newer one in the meantime. */
export function installUpdate({ folder }: Install, version: string): void {
  if (isNewer(version, currentVersion(folder))) linkVersion(folder, version)
}

/** Points the link `current` to a version. The old link is replaced atomically, so there is always a complete program. */
export function linkVersion(folder: string, version: string): void {
  const newLink = join(folder, '.current')
  rmSync(newLink, { force: true })
  symlinkSync(join('versions', version), newLink)
  renameSync(newLink, join(folder, 'current'))
}
