import type { ReactNode } from 'react'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import type { Icon } from '@/lib/menu'
import { placeCaret } from './placeCaret'

interface PromptButtonProps {
  blockId: string
  icon: Icon
  label: string
  disabled: boolean
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The picker for the target of the block. */
  children: ReactNode
}

/** Shown for a link or diagram that has no target yet. Opens a picker for it. */
export function PromptButton({
  blockId,
  icon: Glyph,
  label,
  disabled,
  open,
  onOpenChange,
  children,
}: PromptButtonProps) {
  return (
    <Popover open={open} onOpenChange={onOpenChange}>
      <PopoverTrigger
        data-block={blockId}
        disabled={disabled}
        className="flex h-9 w-full items-center gap-2.5 rounded-field border border-dashed border-border-strong px-3 text-left text-small text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground disabled:pointer-events-none disabled:opacity-50 data-[state=open]:bg-fill-3"
      >
        <Glyph className="size-4 shrink-0" />
        <span className="truncate">{label}</span>
      </PopoverTrigger>
      <PopoverContent
        align="start"
        className="w-72 p-2"
        // The picked target has replaced this button, so the focus would be lost.
        onCloseAutoFocus={() => {
          if (document.activeElement === document.body) placeCaret({ id: blockId, at: 'end' })
        }}
      >
        {children}
      </PopoverContent>
    </Popover>
  )
}
