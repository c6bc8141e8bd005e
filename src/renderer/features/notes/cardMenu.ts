/*
 * Builds the menu of a note card from the note's state and a set of callbacks. It changes nothing
 * itself: each entry hands the note, or its id, to the caller, which does the work.
 */
import {
  Calendar,
  CalendarPlus,
  Copy,
  ExternalLink,
  FileText,
  Image,
  ImageOff,
  Pin,
  PinOff,
  Trash2,
} from 'lucide-react'
import type { MenuItem, MenuItems } from '@/lib/menu'
import type { Note } from './model'

interface CardActions {
  locked: boolean
  /**
   * May be undefined, in which case its place in the list holds undefined instead of an entry.
   */
  move: MenuItem | undefined
  onOpen: (note: Note) => void
  onOpenTab: (note: Note) => void
  onPin: (note: Note) => void
  onCover: (note: Note) => void
  onCalendar: (note: Note) => void
  onDuplicate: (note: Note) => void
  /**
   * Takes the id, unlike the other callbacks, which receive the whole note.
   */
  onDelete: (noteId: string) => void
}

export function cardMenu(note: Note, { locked, move, ...actions }: CardActions): MenuItems {
  const open = [
    { id: 'open', label: 'Open', icon: FileText, onSelect: () => actions.onOpen(note) },
    {
      id: 'open-new',
      label: 'Open in a new tab',
      icon: ExternalLink,
      onSelect: () => actions.onOpenTab(note),
    },
  ]
  // A locked page keeps the two entries that open the note, since neither changes it.
  if (locked) return open
  // Labels and icons are fixed when the menu is built, so it has to be built again after one of
  // these values changes.
  const { pinned, coverOff, calendar } = note
  return [
    ...open,
    {
      id: 'pin',
      label: pinned ? 'Unpin' : 'Pin to the top',
      icon: pinned ? PinOff : Pin,
      onSelect: () => actions.onPin(note),
    },
    {
      id: 'cover',
      label: coverOff ? 'Show the cover' : 'Remove the cover',
      icon: coverOff ? Image : ImageOff,
      onSelect: () => actions.onCover(note),
    },
    {
      id: 'calendar',
      label: calendar ? 'Open in calendar' : 'Add to calendar',
      icon: calendar ? Calendar : CalendarPlus,
      // Both labels lead to the same callback, so the receiver has to check `calendar` itself to
      // tell opening from adding.
      onSelect: () => actions.onCalendar(note),
    },
    {
      id: 'duplicate',
      label: 'Duplicate',
      icon: Copy,
      separatorBefore: true,
      onSelect: () => actions.onDuplicate(note),
    },
    move,
    {
      id: 'delete',
      label: 'Delete',
      icon: Trash2,
      danger: true,
      separatorBefore: true,
      onSelect: () => actions.onDelete(note.id),
    },
  ]
}
