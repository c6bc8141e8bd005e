/*
 * Shows the menus and dialogs with harmless actions. One list of items serves the button menu, the
 * actions button and the right-click area, so all three offer the same entries. Picking an item or
 * confirming the deletion only raises a counter, which is displayed as proof that the callback
 * ran. The dialogs are opened by their own buttons.
 */
import { Copy, FolderInput, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import {
  ConfirmDialog,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import { Input } from '@/components/ui/fields/Input'
import { ActionsButton, ActionsMenu, ContextActions } from '@/components/ui/layers/menu'
import { SelectField } from '@/components/ui/fields/SelectField'
import type { MenuItems } from '@/lib/menu'
import { Specimen } from './Specimen'

/**
 * Every item that can be picked gets the same callback. “Move to” has none, since it only opens
 * its submenu, and neither has “Lock page”, which is disabled.
 */
const items = (onSelect: () => void): MenuItems => [
  { id: 'rename', label: 'Rename', icon: Pencil, onSelect },
  { id: 'copy', label: 'Duplicate', icon: Copy, shortcut: 'Ctrl+D', onSelect },
  {
    id: 'move',
    label: 'Move to',
    icon: FolderInput,
    items: [
      { id: 'home', label: 'Home', onSelect },
      { id: 'trips', label: 'Trips', onSelect },
    ],
  },
  { id: 'lock', label: 'Lock page', disabled: true },
  { id: 'delete', label: 'Delete page', icon: Trash2, danger: true, separatorBefore: true, onSelect },
]

/**
 * The ids are the numbers 0 to 23, the same type as the `hour` state, so the starting value 9
 * selects “9:00”.
 */
const HOURS = Array.from({ length: 24 }, (_, hour) => ({ id: hour, label: `${hour}:00` }))

/** Menus and dialogs, which open over the page. */
export function Layers() {
  // One state for both dialogs, so at most one of them can be open.
  const [open, setOpen] = useState<'dialog' | 'confirm' | null>(null)
  const [hour, setHour] = useState(9)
  const [done, setDone] = useState(0)
  // Counts from the latest value rather than the rendered one, so two calls before the next render
  // still add 2.
  const act = () => setDone((count) => count + 1)
  const entries = items(act)
  // Ignores the value that `onOpenChange` passes. The dialogs are only opened through `setOpen` in
  // the buttons, so a change reported by a dialog itself means closing. Cancel and “Create page”
  // use it too, which is why neither raises the counter.
  const close = () => setOpen(null)
  return (
    <Specimen title="Menus and dialogs" className="flex-row items-center">
      <ActionsMenu items={entries}>
        <Button variant="secondary" size="sm">
          Menu
        </Button>
      </ActionsMenu>
      <ActionsButton items={entries} />
      <ContextActions items={entries}>
        <div className="grid h-8 place-items-center rounded-box border border-dashed border-border-strong px-4 text-small text-soft-foreground">
          Right-click here
        </div>
      </ContextActions>
      <Button variant="secondary" size="sm" onClick={() => setOpen('dialog')}>
        Dialog
      </Button>
      <Button variant="secondary" size="sm" title="Asks before it deletes" onClick={() => setOpen('confirm')}>
        Confirmation
      </Button>
      <output className="text-label text-muted-foreground">Done: {done}</output>
      <Dialog open={open === 'dialog'} onOpenChange={close}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>New page</DialogTitle>
            <DialogDescription>A page keeps rows of one kind.</DialogDescription>
          </DialogHeader>
          <div className="flex flex-col gap-3">
            <Input aria-label="Name" placeholder="Name" />
            <SelectField
              aria-label="Hour"
              options={HOURS}
              value={hour}
              onChange={setHour}
              className="w-full"
            />
          </div>
          <DialogFooter>
            <Button variant="secondary" size="sm" onClick={close}>
              Cancel
            </Button>
            <Button size="sm" onClick={close}>
              Create page
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
      <ConfirmDialog
        open={open === 'confirm'}
        onOpenChange={close}
        title="Delete this capture?"
        description="It cannot be brought back."
        onConfirm={act}
      />
    </Specimen>
  )
}
