import { domainToASCII } from 'node:url'

/** An email address as it is kept and looked for, however it was typed: some browsers send "bücher" as "xn--bcher-kva". */
export function readEmail(typed: string): string {
  const email = typed.trim().toLowerCase()
  return email.replace(/[^@]*[\u0080-\uffff][^@]*$/, (domain) => domainToASCII(domain) || domain)
}

export const isEmail = (email: string) => /^[^\s@]+@[^\s@]+$/.test(email) && email.length <= 254
