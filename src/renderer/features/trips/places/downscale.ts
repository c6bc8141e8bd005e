/** A picture as it is kept. Large ones become smaller beside the page, which stays as quick as ever. */
export function downscale(picture: Blob): Promise<Blob> {
  return new Promise((resolve) => {
    const worker = new Worker(new URL('./downscaling.ts', import.meta.url), { type: 'module' })
    const end = (smaller: Blob | null) => {
      worker.terminate()
      resolve(smaller ?? picture)
    }
    worker.onmessage = ({ data }: MessageEvent<Blob | null>) => end(data)
    worker.onerror = () => end(null)
    worker.postMessage(picture)
  })
}
