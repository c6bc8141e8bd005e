/*
 * Lists the character sequences that create blocks, in a dialog whose open state belongs to the
 * caller. The list comes from the block types, so a type that gains a sequence appears here
 * without a change to the dialog.
 */
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import { BLOCK_TYPES } from '../blockTypes'
import { TypedKeys } from '@/components/ui/TypedKeys'

/**
 * Built once when the module loads. Types without a typed sequence are left out, and the slash is
 * added by hand because it opens a menu and belongs to no type. The sequences also serve as React
 * keys, so each has to be unique.
 */
const SHORTCUTS = [
  ...BLOCK_TYPES.flatMap(({ typed, label }) => (typed ? [{ keys: typed, label }] : [])),
  { keys: '/', label: 'Open the block menu' },
]

interface ShortcutsDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

export function ShortcutsDialog({ open, onOpenChange }: ShortcutsDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="md:max-w-sm">
        <DialogHeader>
          <DialogTitle>Keyboard shortcuts</DialogTitle>
        </DialogHeader>
        <dl className="flex flex-col gap-2">
          {SHORTCUTS.map(({ keys, label }) => (
            <div key={keys} className="flex items-center justify-between gap-4">
              <dt>{label}</dt>
              <dd>
                <TypedKeys>{keys}</TypedKeys>
              </dd>
            </div>
          ))}
        </dl>
        <DialogDescription className="pt-4">
          Type one at the start of an empty line, followed by a space, to convert it.
        </DialogDescription>
      </DialogContent>
    </Dialog>
  )
}
