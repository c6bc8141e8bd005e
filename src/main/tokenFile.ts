import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync, rmSync } from 'node:fs'
import type { Shell } from '../shell/port.ts'
import { decodeKey, readOrCreateKey, readKeyFile, replaceFile } from './files.ts'

const SECRET = 'token-key'
const STORE_MS = 2_000

/** The first byte of the token file, which says where its key is stored. */
const KEY_STORE = 1
const KEY_FILE = 2

interface Key {
  source: number
  bytes: Buffer
}

export interface TokenFile {
  /** Resolves to "locked" if there are tokens but their key cannot be read at the moment. */
  readTokens(): Promise<{ text: string } | 'locked' | null>
  /** Resolves to false if there is no place for a key. Rejects if the file cannot be written. */
  writeTokens(text: string): Promise<boolean>
  clearTokens(): Promise<true>
}

interface TokenFileOptions {
  tokenFile: string
  /** Holds the key if the desktop's key store cannot be used. */
  keyFile: string
  /** The server that the tokens belong to. For another server they cannot be decrypted, so it never receives them. */
  server: string
  keyStore: Pick<Shell, 'readSecret' | 'writeSecret'>
}

/** Stores the tokens of the session encrypted. Their key is stored separately. */
export function createTokenFile({ tokenFile, keyFile, server, keyStore }: TokenFileOptions): TokenFile {
  let storeKey: Buffer | null = null
  let last: Promise<unknown> = Promise.resolve()

  /** Runs one call at a time, in order, since the key store may be slow and the last call must win. */
  function runInOrder<T>(work: () => Promise<T>): Promise<T> {
    const result = last.then(work)
    last = result.catch(() => {})
    return result
  }

  async function readStoreKey() {
    storeKey ??= decodeKey(await keyStore.readSecret(SECRET))
    return storeKey
  }

  async function keyForWriting(): Promise<Key | null> {
    const stored = await readStoreKey()
    if (stored) return { source: KEY_STORE, bytes: stored }
    // A locked key store looks like an empty one. If there are tokens already, no new key is written to it: it could
    // replace the key that they need, and the user would be asked to unlock the store at every renewal.
    const created = readContent() ? null : await newStoreKey()
    if (created) return { source: KEY_STORE, bytes: created }
    const bytes = readOrCreateKey(keyFile)
    return bytes && { source: KEY_FILE, bytes }
  }

  /**
   * Resolves to null if the key store takes too long, for example while it asks the user for a password. If the key is
   * stored after all, later writes use it.
   */
  function newStoreKey(): Promise<Buffer | null> {
    const key = randomBytes(32)
    return new Promise((resolve) => {
      const timeout = setTimeout(() => resolve(null), STORE_MS)
      void keyStore.writeSecret(SECRET, key.toString('base64')).then((stored) => {
        clearTimeout(timeout)
        if (stored) storeKey = key
        resolve(stored ? key : null)
      })
    })
  }

  function readContent() {
    try {
      return readFileSync(tokenFile)
    } catch {
      return null
    }
  }

  return {
    readTokens: () =>
      runInOrder(async () => {
        const content = readContent()
        if (!content) return null
        const key = content[0] === KEY_STORE ? await readStoreKey() : readKeyFile(keyFile)
        if (!key) return 'locked'
        const text = decrypt(content, key, server)
        return text === null ? null : { text }
      }),
    writeTokens: (text) =>
      runInOrder(async () => {
        const key = await keyForWriting()
        if (!key) return false
        replaceFile(tokenFile, encrypt(text, key, server))
        return true
      }),
    clearTokens: () =>
      runInOrder(() => {
        try {
          rmSync(tokenFile, { force: true })
        } catch {
          // A file that cannot be deleted is still encrypted, and usually the server has revoked its tokens.
        }
        return Promise.resolve(true as const)
      }),
  }
}

function encrypt(text: string, { source, bytes }: Key, server: string): Buffer {
  const nonce = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', bytes, nonce).setAAD(Buffer.from(server))
  const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
  return Buffer.concat([Buffer.of(source), nonce, cipher.getAuthTag(), body])
}

function decrypt(content: Buffer, key: Buffer, server: string): string | null {
  try {
    const decipher = createDecipheriv('aes-256-gcm', key, content.subarray(1, 13), { authTagLength: 16 })
    decipher.setAAD(Buffer.from(server)).setAuthTag(content.subarray(13, 29))
    return Buffer.concat([decipher.update(content.subarray(29)), decipher.final()]).toString('utf8')
  } catch {
    return null
  }
}
