import { Checkbox } from '@/components/ui/fields/Checkbox'
import { cx } from '@/lib/cx'
import type { Block } from '../../../model'
import { useEditor } from '../EditorContext'
import { BlockField } from './BlockField'
import { directionOf } from './direction'
import { placeholderFor, type PlaceholderKind } from './placeholder'

interface TextBlockProps {
  block: Block
  placeholderKind: PlaceholderKind
  listId: string | undefined
}

const FIELDS: Partial<Record<Block['type'], string>> = {
  quote: 'text-muted-foreground italic',
}

/**
 * Lets the browser skip blocks out of view in a long sheet (`LONG` in `BlockEditor`). The clip margin leaves room for
 * the focus ring of a checkbox.
 */
const SKIPPED =
  'group-data-long/blocks:[contain-intrinsic-size:auto_1.65em] group-data-long/blocks:[content-visibility:auto] group-data-long/blocks:[overflow-clip-margin:4px]'

/** Renders all types of blocks with text. They share one field, so that the caret stays when the type changes. */
export function TextBlock({ block, placeholderKind, listId }: TextBlockProps) {
  const isDone = block.type === 'todo' && block.done === true
  return (
    <div
      dir={directionOf(block.text)}
      className={cx('flex', SKIPPED, block.type === 'quote' && 'border-s-2 border-primary/50 ps-3')}
    >
      <Marker block={block} />
      <BlockField
        block={block}
        placeholder={placeholderFor(block, placeholderKind)}
        listId={listId}
        className={cx(FIELDS[block.type], isDone && 'text-muted-foreground line-through decoration-faint')}
      />
    </div>
  )
}

function Marker({ block }: { block: Block }) {
  const { actions, locked } = useEditor()
  switch (block.type) {
    case 'bullet':
      return (
        <span aria-hidden className="flex h-[1.65em] w-6.5 shrink-0 items-center ps-1 select-none">
          <span className="size-1.5 rounded-pill bg-muted-foreground" />
        </span>
      )
    case 'numbered':
      return (
        <span
          aria-hidden
          className="min-w-6.5 shrink-0 pe-2 text-end leading-[1.65] text-muted-foreground tabular-nums select-none before:content-[counter(item)'.']"
        />
      )
    case 'todo':
      return (
        <span className="flex h-[1.65em] shrink-0 items-center pe-2.5">
          <Checkbox
            checked={block.done === true}
            disabled={locked}
            aria-label={block.text || 'To-do'}
            onCheckedChange={(done) => actions.patch(block.id, { done: done === true })}
          />
        </span>
      )
    default:
      return null
  }
}
