/*
 * Builds the entries of a capture's menu from callbacks that the caller has already bound to that
 * capture. Only the pin entry depends on the capture itself: its label and icon change with
 * `pinned`, while its id stays the same.
 */
import { ExternalLink, FileText, Pin, PinOff, Send, Trash2 } from 'lucide-react'
import type { MenuItem, MenuItems } from '@/lib/menu'
import type { Capture } from '../model'

interface CardActions {
  /**
   * Becomes the submenu of the `triage` entry.
   */
  sendTo: readonly MenuItem[]
  onOpen: () => void
  onPin: () => void
  onOpenTab: () => void
  onDelete: () => void
}

export const cardMenu = ({ pinned }: Capture, actions: CardActions): MenuItems => [
  { id: 'open', label: 'Open in this tab', icon: FileText, onSelect: actions.onOpen },
  {
    id: 'pin',
    label: pinned ? 'Unpin' : 'Pin to the top',
    icon: pinned ? PinOff : Pin,
    onSelect: actions.onPin,
  },
  { id: 'open-tab', label: 'Open in a new tab', icon: ExternalLink, onSelect: actions.onOpenTab },
  { id: 'triage', label: 'Send to a page', icon: Send, separatorBefore: true, items: actions.sendTo },
  {
    id: 'delete',
    label: 'Delete',
    icon: Trash2,
    danger: true,
    separatorBefore: true,
    onSelect: actions.onDelete,
  },
]
