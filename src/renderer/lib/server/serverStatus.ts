import { useSyncExternalStore } from 'react'
import { asRecord } from '@/lib/asRecord'

interface ServerStatus {
  maintenance: boolean
  /** The message of the server, if there is one. */
  message: string | null
}

/** Whether a response with this status means that the server is down. */
export const isDownStatus = (status: number): boolean => [502, 503, 504].includes(status)

/**
 * The host adds this element if no response will say that the server is down: either a remote server did not respond at
 * the start, or the local one cannot open its data. The reason is in its content.
 */
const downElement = document.querySelector<HTMLMetaElement>('meta[name="nuvra-server-away"]')

let current: ServerStatus | null = downElement && { maintenance: false, message: downElement.content || null }
const listeners = new Set<() => void>()

function set(next: ServerStatus | null) {
  current = next
  for (const listener of [...listeners]) listener()
}

/** Stores that the server is down if the response says so. Every other status is ignored. */
export function noteStatus(status: number, body: unknown): void {
  if (!isDownStatus(status)) return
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

/** Why the server is down, or null if it is not known to be down. */
export function useAppStatus(): ServerStatus | null {
  return useSyncExternalStore(subscribeStatus, () => current)
}
