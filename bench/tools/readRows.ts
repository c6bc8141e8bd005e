import type { Page } from 'playwright-core'

/**
 * Calls `trigger` and returns the rows from the response to the request for `address` that follows. The request is
 * intercepted, since the client reads long responses as blobs, and Playwright cannot read those.
 */
export async function readRows<Row>(
  page: Page,
  address: string,
  trigger: () => Promise<unknown>,
): Promise<Row[]> {
  const rows = new Promise<Row[]>((resolve) => {
    void page.route(address, async (route) => {
      const response = await route.fetch()
      await route.fulfill({ response })
      resolve((await response.json()) as Row[])
    })
  })
  await trigger()
  const result = await rows
  await page.unroute(address)
  return result
}
