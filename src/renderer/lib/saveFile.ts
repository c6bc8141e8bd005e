/** Downloads a text as a file. */
export function saveFile(name: string, type: string, text: string): void {
  const url = URL.createObjectURL(new Blob([text], { type }))
  const link = document.createElement('a')
  link.href = url
  link.download = name
  document.body.append(link)
  link.click()
  link.remove()
  // The download starts after this task. If the URL were revoked now, the file would be empty.
  setTimeout(() => URL.revokeObjectURL(url), 10_000)
}

/** Turns the name of a page into a file name. */
export const fileName = (pageName: string, fallback: string) =>
  (pageName || fallback).toLowerCase().replace(/\s+/g, '-')
