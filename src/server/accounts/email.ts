import { domainToASCII } from 'node:url'

const LONGEST = 254

/** An email address as it is kept and looked for, however it was typed: some browsers send "bücher" as "xn--bcher-kva". */
export function readEmail(typed: string): string {
  const email = typed.trim().toLowerCase()
  const domain = email.slice(email.lastIndexOf('@') + 1)
  if (email.length > LONGEST || !/[\u0080-\uffff]/.test(domain)) return email
  return email.slice(0, -domain.length) + (domainToASCII(domain) || domain)
}

export const isEmail = (email: string) => email.length <= LONGEST && /^[^\s@]+@[^\s@]+$/.test(email)

export const NO_EMAIL = 'This is not an email address.'

/** What is wrong with an address that was typed into a form, or nothing. */
export function emailFault(email: string): string | undefined {
  if (!email) return 'Enter your email address.'
  return isEmail(email) ? undefined : NO_EMAIL
}
