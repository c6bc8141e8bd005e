import { randomBytes, scrypt, timingSafeEqual, type ScryptOptions } from 'node:crypto'

/** How much work each guess takes: `N` and `r` set the memory, all three the time. */
export type Cost = Required<Pick<ScryptOptions, 'N' | 'r' | 'p'>>

export const COST: Cost = { N: 2 ** 15, r: 8, p: 3 }

const derive = (password: string, salt: Buffer, cost: Cost) =>
  new Promise<Buffer>((resolve, reject) =>
    // Normalised, since two machines may encode the same letter differently.
    scrypt(password.normalize('NFKC'), salt, 32, { ...cost, maxmem: 2 ** 27 }, (error, key) =>
      error ? reject(error) : resolve(key),
    ),
  )

/** Returns "scrypt:N:r:p:salt:key". The cost is stored with each password, so that it can be raised for new ones. */
export async function hashPassword(password: string, cost: Cost): Promise<string> {
  const salt = randomBytes(16)
  const key = await derive(password, salt, cost)
  return ['scrypt', cost.N, cost.r, cost.p, salt.toString('base64url'), key.toString('base64url')].join(':')
}

/**
 * Without a stored password, returns false after the same time, so that the time does not reveal who has an account.
 */
export async function isPassword(
  password: string,
  stored: string | undefined,
  defaultCost: Cost,
): Promise<boolean> {
  const [, N, r, p, salt = '', key = ''] = stored?.split(':') ?? []
  const cost = stored ? { N: Number(N), r: Number(r), p: Number(p) } : defaultCost
  const derived = await derive(password, Buffer.from(salt, 'base64url'), cost)
  const expected = Buffer.from(key, 'base64url')
  return expected.length === derived.length && timingSafeEqual(derived, expected)
}

export const MIN_PASSWORD = 8
const MAX_PASSWORD = 200

/** The most common passwords, as far as they are long enough for the first rule. */
const COMMON = new Set(
  `12345678 123456789 1234567890 0123456789 87654321 987654321 11111111 00000000 88888888 12341234 11223344 13131313
  password password1 password12 password123 passw0rd p@ssw0rd qwertyui qwertyuiop qwerty12 qwerty123 qwertyuiop123
  1q2w3e4r 1q2w3e4r5t 1qaz2wsx zaq12wsx q1w2e3r4 asdfghjk asdfghjkl zxcvbnm1 abcdefgh abcdefghi abcd1234 abc12345
  iloveyou sunshine princess football baseball superman trustno1 whatever starwars letmein1 welcome1 computer
  michelle jennifer internet changeme administrator admin123 testtest test1234 dragon12 monkey12 mustang1 nuvra123`.split(
    /\s+/,
  ),
)

/** Returns why a new password is refused, or undefined. */
export function passwordFault(password: string, email: string): string | undefined {
  const plain = password.toLowerCase()
  const [name = ''] = email.split('@')
  if (password.length < MIN_PASSWORD) return `Use at least ${MIN_PASSWORD} characters.`
  if (password.length > MAX_PASSWORD) return `Use at most ${MAX_PASSWORD} characters.`
  if (plain === email || plain === name)
    return 'Your password is the same as your email address. Choose another.'
  if (COMMON.has(plain) || new Set(plain).size < 4) return 'That password is easy to guess. Choose another.'
  return undefined
}
