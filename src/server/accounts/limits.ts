interface Limit {
  tries: number
  /** Milliseconds from the first try until the count starts again. */
  within: number
}

export interface Limits {
  /** Passwords tried for one email address. */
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

/** Counts tries by key. A try counts from its start, so that many at once do not slip through together. */
export function createLimiter({ tries, within }: Limit, now: () => number) {
  const counts = new Map<string, { used: number; until: number }>()

  return {
    /** Takes one try; gives 0, or the milliseconds to wait when none is left. */
    take(key: string): number {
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
    clear: (key: string) => counts.delete(key),
  }
}

export type Tries = ReturnType<typeof createTries>

/** Counts the passwords that are tried and made, wherever that is. */
export function createTries({ signIn, machine }: Limits, now: () => number) {
  const byAddress = createLimiter(signIn, now)
  const byMachine = createLimiter(machine, now)

  return {
    /** Takes one try for the account with this email address, or for a new password. Gives why there is none, if so. */
    take(ip: string, email?: string): string | undefined {
      const wait = byMachine.take(ip) || (email === undefined ? 0 : byAddress.take(email))
      if (wait === 0) return undefined
      const minutes = Math.ceil(wait / MINUTE)
      return `Too many tries. Wait ${minutes === 1 ? 'a minute' : `${minutes} minutes`}, then try again.`
    },
    clear: (email: string) => byAddress.clear(email),
  }
}
