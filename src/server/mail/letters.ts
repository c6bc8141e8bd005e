import type { Mail, Mailer } from './mailer.ts'

export interface Letters {
  /**
   * `text` gets the whole address of the page that the letter leads to. It holds nothing that somebody typed: strangers
   * could have their own words sent to anybody. The page shows it.
   */
  send: (letter: Omit<Mail, 'text'>, page: string, text: (link: string) => string) => Promise<void>
  /** Where to look for a letter on a machine that mails none. */
  place: string | undefined
  /** Whether they get to whoever reads the address. */
  areMailed: boolean
}

interface LetterOptions {
  mailer: Mailer
  /** This server as its users reach it. Without it, it is on their own machine. */
  publicAddress?: string | undefined
}

export const TOO_MANY = 'Too many tries. Try again in an hour.'
export const UNSENT = 'The mail could not be sent. Try again later.'
export const noteUnsent = (error: unknown) =>
  console.error('A mail could not be sent:', error instanceof Error ? error.message : error)

/** Letters with a link to one of this server's pages. */
export function createLetters({ mailer, publicAddress }: LetterOptions, ownAddress: () => string): Letters {
  return {
    async send(letter, page, text) {
      await mailer.send({ ...letter, text: text(new URL(page, `${publicAddress || ownAddress()}/`).href) })
    },
    place:
      mailer.folder && !publicAddress
        ? `No mail server is set up, so letters go into the folder “${mailer.folder}”.`
        : undefined,
    areMailed: mailer.folder === undefined,
  }
}
