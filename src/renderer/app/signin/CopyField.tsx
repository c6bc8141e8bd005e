import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { useCopy } from '@/lib/useCopy'

/** The address of the sign-in page, for users who have to open a browser themselves. */
export function CopyField({ text }: { text: string }) {
  const { field, isCopied, copy } = useCopy<HTMLInputElement>(text)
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
      <Button variant="secondary" onClick={copy}>
        {isCopied ? 'Copied' : 'Copy'}
      </Button>
    </div>
  )
}
