import { useState } from 'react'
import { Dialog } from '@/components/ui/layers/Dialog'
import { PalettePanel } from './PalettePanel'

interface CommandPaletteProps {
  open: boolean
  initialQuery?: string | undefined
  onOpenChange: (open: boolean) => void
  onToggleSidebar: () => void
  onNewSpace: () => void
}

/** The search dialog, which finds pages, rows and settings, and runs commands. */
export function CommandPalette({
  open,
  initialQuery = '',
  onOpenChange,
  onToggleSidebar,
  onNewSpace,
}: CommandPaletteProps) {
  // Counts how often the palette was opened. It must start empty again, even if it is still fading out.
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
