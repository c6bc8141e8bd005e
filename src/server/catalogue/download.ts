/**
 * Downloads a whole response. Rejects if it has an error status, is larger than `limit` bytes, or is aborted by
 * `signal`.
 */
export async function download(address: string | URL, limit: number, signal: AbortSignal) {
  const reply = await fetch(address, { signal, headers: { 'user-agent': 'Nuvra' } })
  if (!reply.ok) throw new Error(`${reply.status} from ${reply.url}`)
  const parts: Uint8Array[] = []
  let size = 0
  for await (const part of reply.body ?? []) {
    size += (part as Uint8Array).length
    if (size > limit) throw new Error(`more than ${limit} bytes from ${reply.url}`)
    parts.push(part as Uint8Array)
  }
  return { type: reply.headers.get('content-type') ?? '', body: Buffer.concat(parts) }
}
