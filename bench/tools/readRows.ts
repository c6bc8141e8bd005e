import type { Page } from 'playwright-core'

/** The rows that the server answers at `address` when the page asks for them. The page reads long answers itself. */
export async function readRows<Row>(
  page: Page,
  address: string,
  ask: () => Promise<unknown>,
): Promise<Row[]> {
  const rows = new Promise<Row[]>((resolve) => {
    void page.route(address, async (route) => {
      const response = await route.fetch()
      await route.fulfill({ response })
      resolve((await response.json()) as Row[])
    })
  })
  await ask()
  const found = await rows
  await page.unroute(address)
  return found
}
