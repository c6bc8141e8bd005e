import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { isEmail } from '../accounts/email.ts'
import { sendBySmtp } from './smtp.ts'

export interface Mail {
  accountId: string
  about: 'address' | 'password'
  to: string
  /** ASCII without line breaks. */
  subject: string
  text: string
}

export interface Mailer {
  send: (mail: Mail) => Promise<void>
  /** Deletes the mails of an account that are stored on this machine. */
  forget: (accountId: string) => void
  /** The folder for mails if there is no mail server. */
  folder?: string
}

/**
 * Sends mails through the mail server in NUVRA_SMTP_URL. Without one, writes them to files that only the current user
 * can read.
 */
export function createMailer(folder: string, env: NodeJS.ProcessEnv): Mailer {
  const server = env['NUVRA_SMTP_URL']
  if (!server) return fileMailer(join(folder, 'mail'))
  if (!isMailServer(server)) {
    throw new Error(
      'NUVRA_SMTP_URL must look like smtp://name:password@mail.example.com. In the password, write %25 for “%”, %2F for “/” and %23 for “#”.',
    )
  }
  const from = env['NUVRA_MAIL_FROM']
  if (!from || !isEmail(from)) throw new Error('NUVRA_MAIL_FROM must be the address that mail comes from.')
  return { send: (mail) => sendBySmtp(new URL(server), from, mail), forget: () => undefined }
}

function isMailServer(address: string): boolean {
  try {
    const { username, password, pathname, search, hash } = new URL(address)
    decodeURIComponent(username + password)
    // A password with "/", "?" or "#" ends the name of the server early: the rest becomes a path.
    return /^smtps?:\/\/./.test(address) && ['', '/'].includes(pathname + search + hash)
  } catch {
    return false
  }
}

/** Stores the latest mail of each kind for each account. */
function fileMailer(folder: string): Mailer {
  const fileOf = (accountId: string, about: Mail['about']) =>
    join(folder, about === 'address' ? `${accountId}.txt` : `${accountId}-${about}.txt`)
  return {
    folder,
    async send({ accountId, about, to, subject, text }) {
      mkdirSync(folder, { recursive: true, mode: 0o700 })
      const file = fileOf(accountId, about)
      writeFileSync(file, `To: ${to}\nSubject: ${subject}\n\n${text}`, { mode: 0o600 })
    },
    forget(accountId) {
      for (const about of ['address', 'password'] as const) rmSync(fileOf(accountId, about), { force: true })
    },
  }
}
