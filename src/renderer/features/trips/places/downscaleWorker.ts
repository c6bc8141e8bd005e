// This file runs in a worker.
const MAX_EDGE = 1600
const LARGE = 1_500_000
const JPEG = { type: 'image/jpeg', quality: 0.85 }

/** Resolves to null if the picture is small enough already. */
async function smaller(picture: Blob): Promise<Blob | null> {
  // This applies the rotation that the camera has stored in the photo.
  const image = await createImageBitmap(picture)
  const scale = Math.min(1, MAX_EDGE / Math.max(image.width, image.height))
  if (scale === 1 && picture.size < LARGE) return null
  const canvas = new OffscreenCanvas(Math.round(image.width * scale), Math.round(image.height * scale))
  const context = canvas.getContext('2d')
  if (!context) return null
  context.imageSmoothingQuality = 'high'
  // JPEG has no transparency: transparent areas would turn black.
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.convertToBlob(JPEG)
}

addEventListener('message', ({ data }: MessageEvent<Blob>) => {
  // A picture that cannot be decoded is stored as it is.
  void smaller(data)
    .catch(() => null)
    .then((picture) => postMessage(picture))
})
