import { join } from 'node:path'
import { userFolders } from '../shared/folders.ts'
import { createServer } from './app.ts'
import { CATALOGUE } from './catalogue/catalogue.ts'
import { DATA_FAULT } from '../shared/exitCodes.ts'
import { DataFault } from './DataFault.ts'
import { serveHostConnections } from './serveHostConnections.ts'
import { createMailer } from './mail/mailer.ts'

/** The entry point of the server process. It accepts connections from this machine only. */

/** Set if the host has started this process: the address at which the host accepts connections for it. */
const hostAddress = process.env['NUVRA_HOST_ADDRESS']

function readPort(): number {
  const port = process.env['NUVRA_SERVER_PORT'] || '27182'
  if (/^\d+$/.test(port) && Number(port) < 2 ** 16) return Number(port)
  throw new Error(`NUVRA_SERVER_PORT must be a number up to 65535, not “${port}”.`)
}

try {
  const port = hostAddress ? 0 : readPort()
  const { data } = userFolders()
  const publicAddress = process.env['NUVRA_PUBLIC_URL']
  if (publicAddress && !(/^https?:\/\/./.test(publicAddress) && URL.canParse(publicAddress))) {
    throw new Error('NUVRA_PUBLIC_URL must look like https://nuvra.example.com.')
  }
  const mailer = createMailer(data, process.env)
  const app = await createServer({
    file: join(data, 'nuvra.sqlite'),
    catalogue: {
      books: process.env['NUVRA_CATALOGUE_URL'] || CATALOGUE.books,
      covers: process.env['NUVRA_COVERS_URL'] || CATALOGUE.covers,
    },
    mailer,
    publicAddress,
    hostAddress,
  })
  if (hostAddress) await serveHostConnections(app)
  else {
    const address = await app.listen({ host: '127.0.0.1', port }).catch((error: unknown) => {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
      throw new Error(`another program uses port ${port}. Choose one with NUVRA_SERVER_PORT.`)
    })
    console.log(`Nuvra's server is ready on ${address}`)
    if (mailer.folder) {
      console.log(`Its mail is written to the folder ${mailer.folder}, because NUVRA_SMTP_URL is not set.`)
    }
  }

  // Closing waits for running requests, then closes the database.
  let stopping = false
  const stop = () => {
    if (!stopping) void app.close().then(() => process.exit(0))
    stopping = true
  }
  // On Ctrl+C, npm sends a second signal, which must not end this process at once.
  process.on('SIGTERM', stop)
  process.on('SIGINT', stop)
  // The host that started this server has died.
  process.once('disconnect', stop)
} catch (error) {
  if (error instanceof DataFault) {
    console.error(error.message)
    process.exit(DATA_FAULT)
  }
  console.error(`Nuvra's server cannot start: ${error instanceof Error ? error.message : String(error)}`)
  process.exit(1)
}
