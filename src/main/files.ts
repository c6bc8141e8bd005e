import { randomBytes } from 'node:crypto'
import {
  closeSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { dirname } from 'node:path'

/**
 * Replaces a file atomically: after a crash or on a full disk it has the old content or the new one, never a part of
 * it. Unless `mode` says otherwise, only the user can read the file.
 */
export function replaceFile(path: string, content: string | Uint8Array, mode = 0o600): void {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
  const newFile = `${path}.new`
  try {
    const file = openSync(newFile, 'w', mode)
    try {
      writeFileSync(file, content)
      fsyncSync(file)
    } finally {
      closeSync(file)
    }
    renameSync(newFile, path)
  } catch (error) {
    rmSync(newFile, { force: true, recursive: true })
    throw error
  }
}

/** Decodes a base64 key of 32 bytes. Returns null for anything else. */
export function decodeKey(text: string | null): Buffer | null {
  const bytes = Buffer.from(text ?? '', 'base64')
  return bytes.length === 32 ? bytes : null
}

export function readKeyFile(path: string): Buffer | null {
  try {
    return decodeKey(readFileSync(path, 'utf8'))
  } catch {
    return null
  }
}

/** Returns the key in a file, and creates it on first use. Null if the file can be neither read nor written. */
export function readOrCreateKey(path: string): Buffer | null {
  const stored = readKeyFile(path)
  if (stored) return stored
  try {
    const bytes = randomBytes(32)
    replaceFile(path, bytes.toString('base64'))
    return bytes
  } catch {
    return null
  }
}
