import { useRef, useState } from 'react'

/** Copies the text of a field to the clipboard. */
export function useCopy<Field extends HTMLInputElement | HTMLTextAreaElement>(text: string) {
  const field = useRef<Field>(null)
  const [copied, setCopied] = useState<string>()
  const copy = async () => {
    field.current?.select()
    try {
      await navigator.clipboard.writeText(text)
      setCopied(text)
    } catch {
      // The clipboard may be missing or forbidden. The text stays selected, so that the user can copy it by keyboard.
      field.current?.focus()
    }
  }
  return { field, isCopied: copied === text, copy: () => void copy() }
}
