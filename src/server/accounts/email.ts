import { domainToASCII } from 'node:url'

const MAX_EMAIL = 254

/** Normalises an email address for storing and finding it. Some browsers send "bücher" as "xn--bcher-kva". */
export function normalizeEmail(typed: string): string {
  const email = typed.trim().toLowerCase()
  const domain = email.slice(email.lastIndexOf('@') + 1)
  if (email.length > MAX_EMAIL || !/[\u0080-\uffff]/.test(domain)) return email
  return email.slice(0, -domain.length) + (domainToASCII(domain) || domain)
}

export const isEmail = (email: string) => email.length <= MAX_EMAIL && /^[^\s@]+@[^\s@]+$/.test(email)

export const INVALID_EMAIL = 'This is not an email address.'

/** Returns what is wrong with an address that was typed into a form, or undefined. */
export function emailFault(email: string): string | undefined {
  if (!email) return 'Enter your email address.'
  return isEmail(email) ? undefined : INVALID_EMAIL
}
