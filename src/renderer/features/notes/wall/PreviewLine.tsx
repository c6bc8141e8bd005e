/*
 * Turns one block of a note into a single truncated line, with a text marker or style that hints
 * at its type.
 */
import { cx } from '@/lib/cx'
import { blockText, type Block } from '../model'

/**
 * Types without a case of their own, such as headings and quotes, show their plain text.
 */
function contentOf(block: Block): string {
  switch (block.type) {
    case 'table':
      // Counts the cells of the first row, so a table without rows shows 0 columns.
      return `Table · ${block.rows?.[0]?.length ?? 0} columns`
    case 'diagram':
      return 'Goal diagram'
    case 'link':
      return `→ ${blockText(block) || 'Link'}`
    case 'bullet':
      return `• ${block.text}`
    case 'todo':
      return `${block.done ? '☑' : '☐'} ${block.text}`
    default:
      return block.text
  }
}

/** One block in the preview on a card. */
export function PreviewLine({ block }: { block: Block }) {
  const { type, done } = block
  return (
    <p
      className={cx(
        'truncate',
        type === 'heading' && 'font-medium text-foreground',
        type === 'quote' && 'italic',
        type === 'todo' && done && 'line-through',
      )}
    >
      {contentOf(block)}
    </p>
  )
}
