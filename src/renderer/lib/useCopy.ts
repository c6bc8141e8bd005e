import { useRef, useState } from 'react'

/** Copies a text that stands in a field. */
export function useCopy<Field extends HTMLInputElement | HTMLTextAreaElement>(text: string) {
  const field = useRef<Field>(null)
  const [copied, setCopied] = useState<string>()
  const copy = async () => {
    field.current?.select()
    try {
      await navigator.clipboard.writeText(text)
      setCopied(text)
    } catch {
      // There is no clipboard, or it may not be used. The keyboard copies what is selected.
      field.current?.focus()
    }
  }
  return { field, isCopied: copied === text, copy: () => void copy() }
}
