import { Check, Copy } from 'lucide-react'
import { useFittedHeight } from '@/components/ui/fields/useFittedHeight'
import { IconButton } from '@/components/ui/IconButton'
import { useCopy } from '@/lib/useCopy'

/** The text of a refused change, which the user can copy. */
export function RefusedText({ text }: { text: string }) {
  const { field, isCopied, copy } = useCopy<HTMLTextAreaElement>(text)
  useFittedHeight(field, text)
  const Glyph = isCopied ? Check : Copy
  return (
    <div className="mt-1 flex max-w-3xl items-start gap-1 rounded-field bg-fill-2 py-1 pr-1 pl-2.5">
      <textarea
        ref={field}
        readOnly
        aria-label="What you typed"
        value={text}
        rows={1}
        className="max-h-20 min-w-0 flex-1 resize-none self-center bg-transparent focus-ring"
      />
      <IconButton size="sm" label={isCopied ? 'Copied' : 'Copy the text'} onClick={copy}>
        <Glyph className="size-4" />
      </IconButton>
    </div>
  )
}
