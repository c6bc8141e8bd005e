/**
 * Scales a large picture down, in a worker so that the window stays responsive. Resolves to the original if it is small
 * enough or cannot be decoded.
 */
export function downscale(picture: Blob): Promise<Blob> {
  return new Promise((resolve) => {
    const worker = new Worker(new URL('./downscaleWorker.ts', import.meta.url), { type: 'module' })
    const end = (smaller: Blob | null) => {
      worker.terminate()
      resolve(smaller ?? picture)
    }
    worker.onmessage = ({ data }: MessageEvent<Blob | null>) => end(data)
    worker.onerror = () => end(null)
    worker.postMessage(picture)
  })
}
