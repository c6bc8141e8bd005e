import type { ServerContext } from '../context.ts'
import { createMachines, machineOf } from './machines.ts'

interface Limit {
  tries: number
  /** Milliseconds from the first try until the count starts again. */
  within: number
}

export interface Limits {
  /**
   * Passwords that are tried for one email address. Each machine of the owner has its own count, all others share one.
   */
  signIn: Limit
  /** Passwords that one machine checks or sets, for any email address: each costs the server much computing time. */
  machine: Limit
  /** Sign-in codes tried from one machine. */
  exchange: Limit
  /** Mails that are requested by one account, or for one address. */
  mail: Limit
}

const MINUTE = 60_000
export const LIMITS: Limits = {
  signIn: { tries: 8, within: 10 * MINUTE },
  machine: { tries: 100, within: 10 * MINUTE },
  exchange: { tries: 30, within: 5 * MINUTE },
  mail: { tries: 5, within: 60 * MINUTE },
}

export type Limiter = ReturnType<typeof createLimiter>

/**
 * Counts tries by key, which `keyOf` derives from the given text. A try counts when it begins, so that several at once
 * cannot exceed the limit.
 */
export function createLimiter({ tries, within }: Limit, now: () => number, keyOf = (given: string) => given) {
  const counts = new Map<string, { used: number; until: number }>()

  return {
    /** Uses up one try. Returns 0, or the milliseconds to wait if none is left. */
    take(given: string): number {
      const key = keyOf(given)
      const time = now()
      const count = counts.get(key)
      if (count && count.until > time) {
        // If the clock was set back, the wait must not become longer.
        count.until = Math.min(count.until, time + within)
        if (count.used >= tries) return count.until - time
        count.used++
        return 0
      }
      if (counts.size >= 10_000) for (const [old, { until }] of counts) if (until <= time) counts.delete(old)
      counts.set(key, { used: 1, until: time + within })
      return 0
    },
    /** Resets the count after a successful try. */
    clear: (given: string) => counts.delete(keyOf(given)),
  }
}

export type Tries = ReturnType<typeof createTries>

/** Limits how many passwords are tried and set, on all pages and routes together. */
export function createTries({ signIn, machine }: Limits, context: ServerContext) {
  const byAddress = createLimiter(signIn, context.now)
  const byMachine = createLimiter(machine, context.now, machineOf)
  const machines = createMachines(context)
  const ownKeys = (email: string) => machines.of(email).map((own) => `${email} ${own}`)
  /** The owner's machines have their own counts, so that strangers who use up the tries do not lock the owner out. */
  function keyFor(ip: string, email: string) {
    const key = `${email} ${machineOf(ip)}`
    return ownKeys(email).includes(key) ? key : email
  }

  return {
    /**
     * Uses up one try for the account with this email address or, without one, for a new password. Returns undefined,
     * or a message if no try is left.
     */
    take(ip: string, email?: string): string | undefined {
      const wait = byMachine.take(ip) || (email === undefined ? 0 : byAddress.take(keyFor(ip, email)))
      if (wait === 0) return undefined
      const minutes = Math.ceil(wait / MINUTE)
      return `Too many tries. Wait ${minutes === 1 ? 'a minute' : `${minutes} minutes`}, then try again.`
    },
    /** Resets the count after the right password was entered. */
    clear: (ip: string, email: string) => byAddress.clear(keyFor(ip, email)),
    /** Resets the counts of an account on all machines, after a new password was set on one of them. */
    clearAll(email: string) {
      for (const key of [email, ...ownKeys(email)]) byAddress.clear(key)
    },
    /** Marks a machine as one of the owner's. */
    remember: machines.remember,
  }
}
