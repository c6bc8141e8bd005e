import type { ServerContext } from '../context.ts'
import { digest } from './tokens.ts'

/** How many machines are remembered for each account. The latest ones stay. */
const MAX_MACHINES = 20

/**
 * Returns a key for the machine that sent a request. Some proxies add a port to the address, or write IPv4 as IPv6. A
 * machine with IPv6 has a whole /64 network, so only that part of its address counts.
 */
export function machineOf(ip: string): string {
  const [address = ''] = /(\d+\.){3}\d+/.exec(ip) ?? /[\da-f]*:[\da-f:]+/i.exec(ip) ?? []
  if (address.startsWith('::')) return digest(address)
  const groups = address.replace('::', `${':0'.repeat(9 - address.split(':').length)}:`).split(':')
  return digest(groups.slice(0, 4).join(':'))
}

/** The machines on which an account's owner has signed in or chosen a password. */
export function createMachines({ db, write }: ServerContext) {
  const find = db
    .prepare('SELECT m.machine FROM machines m JOIN accounts a ON a.id = m.account_id WHERE a.email = ?')
    .pluck()
  const add = db.prepare('REPLACE INTO machines (account_id, machine) VALUES (?, ?)')
  const dropOld = db.prepare(`
    DELETE FROM machines WHERE account_id = :id AND number NOT IN
      (SELECT number FROM machines WHERE account_id = :id ORDER BY number DESC LIMIT ${MAX_MACHINES})`)

  return {
    of: (email: string) => find.all(email) as string[],
    remember: (id: string, ip: string) =>
      write(() => {
        add.run(id, machineOf(ip))
        dropOld.run({ id })
      }),
  }
}
