/** Hands a text to the browser's downloads. */
export function saveFile(name: string, type: string, text: string): void {
  const url = URL.createObjectURL(new Blob([text], { type }))
  const link = document.createElement('a')
  link.href = url
  link.download = name
  document.body.append(link)
  link.click()
  link.remove()
  // The download starts after this task; an address revoked now would give an empty file.
  setTimeout(() => URL.revokeObjectURL(url), 10_000)
}

/** A page's name as the name of a file. */
export const fileName = (pageName: string, fallback: string) =>
  (pageName || fallback).toLowerCase().replace(/\s+/g, '-')
