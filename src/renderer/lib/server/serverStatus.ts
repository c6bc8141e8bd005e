import { useSyncExternalStore } from 'react'
import { asRecord } from '@/lib/asRecord'

interface ServerStatus {
  maintenance: boolean
  /** The server's own words, if it sent any. */
  message: string | null
}

/** A reply by which the server says that it is down. */
export const saysDown = (status: number): boolean => [502, 503, 504].includes(status)

/**
 * The host marks the page when no reply will say that the server is down: one elsewhere did not answer at the start, or
 * the one on this machine cannot open its data, for the reason given.
 */
const away = document.querySelector<HTMLMetaElement>('meta[name="nuvra-server-away"]')

let current: ServerStatus | null = away && { maintenance: false, message: away.content || null }
const listeners = new Set<() => void>()

function set(next: ServerStatus | null) {
  current = next
  for (const listener of [...listeners]) listener()
}

/** Notes a reply by which the server says that it is down; every other status is ignored. */
export function noteStatus(status: number, body: unknown): void {
  if (!saysDown(status)) return
  const { code, detail } = asRecord(body)
  const maintenance = code === 'maintenance'
  const message = maintenance && typeof detail === 'string' ? detail : null
  if (current?.maintenance === maintenance && current.message === message) return
  set({ maintenance, message })
}

export const isUnavailable = (): boolean => current !== null

export function markAvailable(): void {
  if (current) set(null)
}

export function subscribeStatus(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** What the server last said about being down; null while it is taken to be reachable. */
export function useAppStatus(): ServerStatus | null {
  return useSyncExternalStore(subscribeStatus, () => current)
}
