/*
 * Builds the menu of a note from the state passed in and keeps none itself. A locked note loses
 * the entries that change or delete it: their places hold `false` instead of an item. Export and
 * copy call `read` only when chosen, so they use the text of that moment.
 */
import type { MenuItems } from '@/lib/menu'
import { saveFile } from '@/lib/saveFile'
import { exportName, toMarkdown, toPlainText } from '../markdown'
import type { Note } from '../model'

async function copy(text: string) {
  // Where the browser offers no clipboard, `navigator.clipboard` is undefined and the access
  // itself throws, so it has to be inside the `try` too. The promise then still resolves, and
  // callers need not handle a failure.
  try {
    await navigator.clipboard.writeText(text)
  } catch {
    // The clipboard is missing, or the browser denies access to it.
  }
}

interface NoteMenuOptions {
  /** Returns the note as it is when an item is chosen. */
  read: () => Note
  pinned: boolean
  coverOff: boolean
  locked: boolean
  canDecorate: boolean
  onPatch: (fields: Partial<Note>) => void
  onShortcuts: () => void
  onDelete: () => void
}

export function noteMenu({
  read,
  pinned,
  coverOff,
  locked,
  canDecorate,
  onPatch,
  onShortcuts,
  onDelete,
}: NoteMenuOptions): MenuItems {
  return [
    !locked && {
      id: 'pin',
      label: pinned ? 'Unpin' : 'Pin to the top',
      // Flips the value the menu was built with, not that of `read`, so the menu must be built
      // anew after each change.
      onSelect: () => onPatch({ pinned: !pinned }),
    },
    !locked &&
      canDecorate && {
        id: 'cover',
        label: coverOff ? 'Show the cover' : 'Remove the cover',
        onSelect: () => onPatch({ coverOff: !coverOff }),
      },
    {
      id: 'export',
      label: 'Export',
      items: [
        {
          id: 'markdown',
          label: 'Markdown (.md)',
          onSelect: () => saveFile(exportName(read(), 'md'), 'text/markdown', toMarkdown(read())),
        },
        {
          id: 'text',
          label: 'Plain text (.txt)',
          onSelect: () => saveFile(exportName(read(), 'txt'), 'text/plain', toPlainText(read())),
        },
      ],
    },
    {
      id: 'copy',
      label: 'Copy as Markdown',
      onSelect: () => void copy(toMarkdown(read())),
    },
    { id: 'shortcuts', label: 'Keyboard shortcuts', separatorBefore: true, onSelect: onShortcuts },
    !locked && {
      id: 'delete',
      label: 'Delete note',
      danger: true,
      separatorBefore: true,
      onSelect: onDelete,
    },
  ]
}
