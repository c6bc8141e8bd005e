import { plainNumber } from './decimal'
import { numberFormat } from './numberFormat'

/** An amount of money in minor units. Every currency has 100 of them to the major unit. */
export type Minor = number & { readonly unit?: 'minor' }

const MONEY_SCALE = 100

export interface Currency {
  code: string
  symbol: string
  position: 'before' | 'after'
  /** How many decimals are shown. */
  decimals: number
}

export const USD: Currency = { code: 'USD', symbol: '$', position: 'before', decimals: 2 }
export const CURRENCIES: readonly Currency[] = [
  USD,
  { code: 'EUR', symbol: '€', position: 'before', decimals: 2 },
  { code: 'GBP', symbol: '£', position: 'before', decimals: 2 },
  { code: 'JPY', symbol: '¥', position: 'before', decimals: 0 },
  { code: 'SEK', symbol: 'kr', position: 'after', decimals: 2 },
  { code: 'PLN', symbol: 'zł', position: 'after', decimals: 2 },
]

export const toMinor = (major: number): Minor => Math.round(major * MONEY_SCALE)

/** Returns the amount in a text, whatever surrounds its digits, or null if there is none. A minus sign is ignored. */
export function parseAmount(text: string | null | undefined): Minor | null {
  const digits = plainNumber(text ?? '')?.replace('-', '')
  if (!digits) return null
  const [whole = '', cents = ''] = digits.split('.')
  // Built from its digits, since a multiplication could change the last cent of a large amount.
  return cents.length <= 2 ? Number(whole + cents.padEnd(2, '0')) : toMinor(Number(digits))
}

/**
 * Removes from an amount field what does not belong there. Returns `before` if the amount would be too large to be
 * exact.
 */
export function sanitiseAmount(text: string, before = ''): string {
  const [whole = '', ...decimals] = text.replace(/[^\d.]/g, '').split('.')
  const amount = decimals.length > 0 ? `${whole}.${decimals.join('').slice(0, 2)}` : whole
  return (parseAmount(amount) ?? 0) <= Number.MAX_SAFE_INTEGER ? amount : before
}

/** The amount with two decimals. */
export function exactText(minor: Minor): string {
  const cents = Math.abs(minor) % MONEY_SCALE
  const whole = (Math.abs(minor) - cents) / MONEY_SCALE
  return `${minor < 0 ? '-' : ''}${whole}.${String(cents).padStart(2, '0')}`
}

/** The amount as it is typed: without symbol and groups. */
export const amountText = (minor: Minor | null | undefined): string =>
  minor === null || minor === undefined ? '' : exactText(minor).replace('.00', '')

export function groupAmount(text: string): string {
  const [whole = '', decimals] = text.split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ',')
  return decimals === undefined ? grouped : `${grouped}.${decimals}`
}

interface MoneyFormat {
  /** Adds "+" or "−". Without it, the caller has to show in another way that an amount is negative. */
  signed?: boolean
  /** Leaves out the decimals of large amounts. */
  compact?: boolean
}

export function formatMoney(
  minor: Minor | null | undefined,
  currency: Partial<Currency> | null | undefined,
  { signed = false, compact = false }: MoneyFormat = {},
): string {
  const { symbol, position, decimals } = { ...USD, ...currency }
  const amount = minor ?? 0
  const size = Math.abs(amount)
  const digits = compact && size >= 1000 * MONEY_SCALE ? 0 : decimals
  const number = numberFormat(digits).format(exactText(size) as `${number}`)
  const sign = signed && amount !== 0 ? (amount > 0 ? '+' : '−') : ''
  return position === 'after' ? `${sign}${number}${symbol}` : `${sign}${symbol}${number}`
}

/** Formats an amount that may be negative. It gets a minus sign as well, since not everybody sees the colour. */
export const formatBalance = (minor: Minor, currency: Partial<Currency> | null | undefined): string =>
  formatMoney(minor, currency, { signed: minor < 0 })
