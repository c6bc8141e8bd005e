/*
 * Builds the entries of a book's menu by mixing the shared row entries with those for logging, the
 * read status and the e-book link. Entries that do not apply are left in the list as `false`, so
 * their order stays fixed.
 */
import { BookOpen, Check, ExternalLink, Undo2 } from 'lucide-react'
import type { SharedItems } from '@/components/page/rows/rowMenu'
import type { MenuItems } from '@/lib/menu'
import type { Book } from './model'

interface BookMenuContext {
  locked: boolean
  onLog: (book: Book) => void
  onToggleRead: (book: Book) => void
}

/** The menu of a book, both in the table and on the shelf. */
export function bookMenu(
  book: Book,
  { locked, onLog, onToggleRead }: BookMenuContext,
  items: SharedItems,
): MenuItems {
  const { link } = book
  const read = book.status === 'read'
  // Is `false` for a book without a link, and is used by both lists below.
  const openLink = link !== null && {
    id: 'link',
    label: 'Open the e-book',
    icon: ExternalLink,
    onSelect: () => void window.open(link, '_blank', 'noreferrer'),
  }
  // A locked page keeps just the two entries that change nothing. This return has to come before
  // the list with the editing entries.
  if (locked) return [items.open, openLink]
  return [
    items.open,
    !read && { id: 'log', label: 'Log reading', icon: BookOpen, onSelect: () => onLog(book) },
    {
      id: 'read',
      label: read ? 'Mark as unread' : 'Mark as read',
      icon: read ? Undo2 : Check,
      onSelect: () => onToggleRead(book),
    },
    items.rename,
    openLink,
    items.duplicate,
    items.move,
    items.remove,
  ]
}
