import type { Mail, Mailer } from './mailer.ts'

export interface LinkMailer {
  /**
   * Sends a mail with a link to `page`. `text` gets the full address of that page and returns the text of the mail. The
   * text must not contain anything that somebody has typed: strangers could send their own words to anybody. The page
   * shows it instead.
   */
  send: (mail: Omit<Mail, 'text'>, page: string, text: (link: string) => string) => Promise<void>
  /** A sentence that tells the user where to find mails if no mail server is set up. */
  folderHint: string | undefined
  /** Whether mails are really sent, so that a link proves that its reader owns the address. */
  hasMailServer: boolean
}

interface LinkMailerOptions {
  mailer: Mailer
  /** The address at which users reach this server. Without it, the server runs on the user's own machine. */
  publicAddress?: string | undefined
}

export const TOO_MANY = 'Too many tries. Try again in an hour.'
export const UNSENT = 'The mail could not be sent. Try again later.'
export const logUnsent = (error: unknown) =>
  console.error('A mail could not be sent:', error instanceof Error ? error.message : error)

/** Sends mails with a link to one of this server's pages. */
export function createLinkMailer(
  { mailer, publicAddress }: LinkMailerOptions,
  ownAddress: () => string,
): LinkMailer {
  return {
    async send(mail, page, text) {
      await mailer.send({ ...mail, text: text(new URL(page, `${publicAddress || ownAddress()}/`).href) })
    },
    folderHint:
      mailer.folder && !publicAddress
        ? `No mail server is set up, so letters go into the folder “${mailer.folder}”.`
        : undefined,
    hasMailServer: mailer.folder === undefined,
  }
}
