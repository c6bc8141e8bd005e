import { readJson, removeText, writeJson } from '@/lib/storage'

const keyOf = (userId: string) => `nuvra:tips-seen:${userId}`

/** The places whose tips the user has closed on this machine. */
export function readSeen(userId: string): ReadonlySet<unknown> {
  const stored = readJson(keyOf(userId))
  return new Set(Array.isArray(stored) ? stored : [])
}

export const writeSeen = (userId: string, seen: ReadonlySet<unknown>): void =>
  void writeJson(keyOf(userId), [...seen])

const RESET = 'nuvra:tips-reset'
const TOUR = 'nuvra:tour'

/** Shows every tip again. */
export function resetTips(userId: string): void {
  removeText(keyOf(userId))
  dispatchEvent(new Event(RESET))
}

/** A tour that was started before the tips were loaded. */
let waitingTour: string | undefined

/** Shows the tips of a place, even if the user is somewhere else or has seen them. */
export function startTour(place: string): void {
  waitingTour = place
  dispatchEvent(new Event(TOUR))
}

/** Subscribes to resets and tours, and to changes by other windows. Returns a function that unsubscribes. */
export function subscribeTips(
  userId: string,
  onReset: () => void,
  onTour: (place: string) => void,
): () => void {
  const handleStorage = ({ key }: StorageEvent) => {
    if (key === keyOf(userId)) onReset()
  }
  const handleTour = () => {
    if (waitingTour !== undefined) onTour(waitingTour)
    waitingTour = undefined
  }
  handleTour()
  addEventListener(RESET, onReset)
  addEventListener('storage', handleStorage)
  addEventListener(TOUR, handleTour)
  return () => {
    removeEventListener(RESET, onReset)
    removeEventListener('storage', handleStorage)
    removeEventListener(TOUR, handleTour)
  }
}
