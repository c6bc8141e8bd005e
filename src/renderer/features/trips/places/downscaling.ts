// Run by a worker.
const MAX_EDGE = 1600
const LARGE = 1_500_000
const JPEG = { type: 'image/jpeg', quality: 0.85 }

/** Null for a picture that is small enough. */
async function smaller(picture: Blob): Promise<Blob | null> {
  // Turned as the camera was held.
  const image = await createImageBitmap(picture)
  const scale = Math.min(1, MAX_EDGE / Math.max(image.width, image.height))
  if (scale === 1 && picture.size < LARGE) return null
  const canvas = new OffscreenCanvas(Math.round(image.width * scale), Math.round(image.height * scale))
  const context = canvas.getContext('2d')
  if (!context) return null
  context.imageSmoothingQuality = 'high'
  // What is transparent would turn black.
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.convertToBlob(JPEG)
}

addEventListener('message', ({ data }: MessageEvent<Blob>) => {
  // One that cannot be decoded is kept as it is.
  void smaller(data)
    .catch(() => null)
    .then((picture) => postMessage(picture))
})
