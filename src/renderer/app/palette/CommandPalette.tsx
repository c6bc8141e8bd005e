import { useState } from 'react'
import { Dialog } from '@/components/ui/layers/Dialog'
import { PalettePanel } from './PalettePanel'

interface CommandPaletteProps {
  open: boolean
  /** What the search starts with. */
  initialQuery?: string | undefined
  onOpenChange: (open: boolean) => void
  onToggleSidebar: () => void
  onNewSpace: () => void
}

/** Finds and runs everything. */
export function CommandPalette({
  open,
  initialQuery = '',
  onOpenChange,
  onToggleSidebar,
  onNewSpace,
}: CommandPaletteProps) {
  // Opened again while it still fades out, it must start anew all the same.
  const [opening, setOpening] = useState({ open, count: 0 })
  if (open !== opening.open) setOpening({ open, count: opening.count + (open ? 1 : 0) })
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <PalettePanel
        key={opening.count}
        open={open}
        initialQuery={initialQuery}
        onToggleSidebar={onToggleSidebar}
        onNewSpace={onNewSpace}
      />
    </Dialog>
  )
}
