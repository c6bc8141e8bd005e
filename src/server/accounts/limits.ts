import type { ServerContext } from '../context.ts'
import { createMachines, machineOf } from './machines.ts'

interface Limit {
  tries: number
  /** Milliseconds from the first try until the count starts again. */
  within: number
}

export interface Limits {
  /** Passwords tried for one email address, on all machines but its owner's, and on each of those. */
  signIn: Limit
  /** Passwords checked or made for one machine, whatever the address: each costs the server real work. */
  machine: Limit
  /** Sign-in codes tried from one machine. */
  exchange: Limit
  /** Letters that are asked for by one account, or for one address. */
  letter: Limit
}

const MINUTE = 60_000
export const LIMITS: Limits = {
  signIn: { tries: 8, within: 10 * MINUTE },
  machine: { tries: 100, within: 10 * MINUTE },
  exchange: { tries: 30, within: 5 * MINUTE },
  letter: { tries: 5, within: 60 * MINUTE },
}

export type Limiter = ReturnType<typeof createLimiter>

/**
 * Counts tries by key, or by what `keyOf` makes of it. A try counts from its start, so that many at once do not slip
 * through together.
 */
export function createLimiter({ tries, within }: Limit, now: () => number, keyOf = (given: string) => given) {
  const counts = new Map<string, { used: number; until: number }>()

  return {
    /** Takes one try; gives 0, or the milliseconds to wait when none is left. */
    take(given: string): number {
      const key = keyOf(given)
      const time = now()
      const count = counts.get(key)
      if (count && count.until > time) {
        // The clock may have been ahead.
        count.until = Math.min(count.until, time + within)
        if (count.used >= tries) return count.until - time
        count.used++
        return 0
      }
      if (counts.size >= 10_000) for (const [old, { until }] of counts) if (until <= time) counts.delete(old)
      counts.set(key, { used: 1, until: time + within })
      return 0
    },
    /** After a success: earlier mistakes are forgiven. */
    clear: (given: string) => counts.delete(keyOf(given)),
  }
}

export type Tries = ReturnType<typeof createTries>

/** Counts the passwords that are tried and made, wherever that is. */
export function createTries({ signIn, machine }: Limits, context: ServerContext) {
  const byAddress = createLimiter(signIn, context.now)
  const byMachine = createLimiter(machine, context.now, machineOf)
  const machines = createMachines(context)
  const ownKeys = (email: string) => machines.of(email).map((own) => `${email} ${own}`)
  /** Strangers who use up the tries shut out nobody on a machine of the owner's. */
  function keyFor(ip: string, email: string) {
    const key = `${email} ${machineOf(ip)}`
    return ownKeys(email).includes(key) ? key : email
  }

  return {
    /** Takes one try for the account with this email address, or for a new password. Gives why there is none, if so. */
    take(ip: string, email?: string): string | undefined {
      const wait = byMachine.take(ip) || (email === undefined ? 0 : byAddress.take(keyFor(ip, email)))
      if (wait === 0) return undefined
      const minutes = Math.ceil(wait / MINUTE)
      return `Too many tries. Wait ${minutes === 1 ? 'a minute' : `${minutes} minutes`}, then try again.`
    },
    /** After the right password. */
    clear: (ip: string, email: string) => byAddress.clear(keyFor(ip, email)),
    /** After a new password, which may have been chosen on another machine than the one that needs it. */
    clearAll(email: string) {
      for (const key of [email, ...ownKeys(email)]) byAddress.clear(key)
    },
    /** From now on this is one of the owner's machines. */
    remember: machines.remember,
  }
}
