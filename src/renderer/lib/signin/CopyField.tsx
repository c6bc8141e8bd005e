import { useRef, useState } from 'react'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'

/** The address of the sign-in page, for a browser that the user opens. */
export function CopyField({ text }: { text: string }) {
  const field = useRef<HTMLInputElement>(null)
  const [copied, setCopied] = useState(false)
  const copy = async () => {
    field.current?.select()
    try {
      await navigator.clipboard.writeText(text)
      setCopied(true)
    } catch {
      // There is no clipboard, or it may not be used. The keyboard copies what is selected.
    }
  }
  return (
    <div className="mt-3 flex gap-2">
      <Input
        ref={field}
        readOnly
        aria-label="Address of the sign-in page"
        value={text}
        onFocus={({ target }) => target.select()}
        className="flex-1 select-text"
      />
      <Button variant="secondary" onClick={() => void copy()}>
        {copied ? 'Copied' : 'Copy'}
      </Button>
    </div>
  )
}
