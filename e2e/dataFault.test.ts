/*
 * Starts the app on a home folder whose database file holds plain text, then repairs the situation
 * from outside and retries in the same page, without restarting the app.
 */
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { createHome, startApp } from './app'
import { launchBrowser } from './browser'

test('a damaged database is reported and left unchanged, and Nuvra works once the file is moved away', async () => {
  const home = await createHome()
  const folder = join(home.folder, '.local', 'share', 'nuvra')
  const file = join(folder, 'nuvra.sqlite')
  // The file must be in place before the app starts, and a new home may lack the folders above it.
  mkdirSync(folder, { recursive: true })
  writeFileSync(file, 'no database '.repeat(1000))
  const [browser, app] = await Promise.all([launchBrowser(), startApp(home.folder)])
  const page = await browser.newPage()
  try {
    await page.goto(app.address)
    const alert = page.getByRole('alertdialog', { name: 'Nuvra can’t open your data' })
    await alert.getByText(file).waitFor()
    // Read while the alert is open, so a repair attempted at startup would show here.
    expect(readFileSync(file, 'utf8')).toBe('no database '.repeat(1000))

    // After the move nothing is left at the old path when the retry looks there.
    renameSync(file, join(home.folder, 'old'))
    await alert.getByRole('button', { name: 'Try again' }).click()
    await page.getByRole('button', { name: 'Sign in' }).waitFor()
  } finally {
    await browser.close()
    await app.stop()
    home.remove()
  }
})
