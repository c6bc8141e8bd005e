import { Plus } from 'lucide-react'
import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { PanelField } from '@/components/page/panel/panelFields'
import type { RowLine } from '@/components/table/rows/rowLines'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { GripDots } from '@/components/ui/icons/dots'
import { cx } from '@/lib/cx'
import { useReorderDrag } from '@/lib/input/useReorderDrag'
import { onEnter } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { writeTyped } from '@/lib/input/writeTyped'
import { inOrder } from '@/workspace/records/rows'
import { RemoveLine } from './RemoveLine'

interface PanelLinesProps<Line extends RowLine> {
  /** What one line is called, such as "subtask". */
  noun: string
  lines: readonly Line[]
  createLine: (title: string) => Line
  /** Called with a function that returns the new lines for the current ones. */
  onChange: (change: (lines: readonly Line[]) => Line[]) => void
  /** The title of a new line while it is being typed. */
  value: string
  onValue: (text: string) => void
  /** Adds the new line on blur, not only on Enter. */
  addsOnBlur?: boolean | undefined
  /** Renders the title of a line; by default it is plain text. */
  children?: ((line: Line) => ReactNode) | undefined
}

/** The lines of a row in its panel, such as subtasks. The user can tick, reorder, remove and add them. */
export function PanelLines<Line extends RowLine>(props: PanelLinesProps<Line>) {
  const { noun, lines, createLine, onChange, value, onValue, addsOnBlur = false, children } = props
  const { containerRef, draggingId, itemProps, handleProps } = useReorderDrag(lines, (ids) =>
    onChange((now) => inOrder(now, ids)),
  )
  const field = useRef<HTMLInputElement>(null)
  // Each new line pushes the field down. It must stay in view while the user types the next one.
  useLayoutEffect(() => {
    if (document.activeElement === field.current) field.current?.scrollIntoView({ block: 'nearest' })
  }, [lines.length])
  const add = () => {
    const title = value.trim()
    if (!title) return
    const line = createLine(title)
    writeTyped(() => onChange((now) => [...now, line]))
    onValue('')
  }
  return (
    <PanelField
      label={`${noun.charAt(0).toUpperCase()}${noun.slice(1)}s`}
      hint={
        lines.length > 0 && (
          <span className="font-display tabular-nums">
            {lines.filter(({ done }) => done).length}/{lines.length}
          </span>
        )
      }
    >
      <div ref={containerRef}>
        {lines.map((line) => (
          <div
            key={line.id}
            {...itemProps(line.id)}
            className={cx(
              'group relative flex min-h-8 items-center gap-2.5 rounded-control',
              draggingId === line.id && 'lifted',
            )}
          >
            <button
              type="button"
              aria-label={`Reorder ${line.title}`}
              {...handleProps(line.id)}
              className="absolute inset-y-0 -left-[18px] my-auto grid h-5 w-4 cursor-grab place-items-center rounded-check text-muted-foreground opacity-0 focus-ring outline-offset-0 transition-opacity group-hover:opacity-100 focus-visible:opacity-100 active:cursor-grabbing pointer-coarse:-left-5 pointer-coarse:z-1 pointer-coarse:h-8 pointer-coarse:opacity-100"
            >
              <GripDots className="size-3.5" />
            </button>
            <Checkbox
              aria-label={line.title || `Untitled ${noun}`}
              checked={line.done}
              onCheckedChange={() =>
                onChange((now) =>
                  now.map((each) => (each.id === line.id ? { ...each, done: !line.done } : each)),
                )
              }
            />
            {children?.(line) ?? (
              <span
                className={cx(
                  'min-w-0 flex-1 py-1.5 text-small wrap-break-word',
                  !line.title && 'text-muted-foreground italic',
                  line.done && 'text-muted-foreground line-through decoration-faint',
                )}
              >
                {line.title || `Untitled ${noun}`}
              </span>
            )}
            <RemoveLine
              aria-label={`Remove ${line.title}`}
              onClick={() => onChange((now) => now.filter(({ id }) => id !== line.id))}
            />
          </div>
        ))}
      </div>
      <div className="-mx-1.5 flex h-8 items-center gap-2.5 rounded-control px-1.5 text-muted-foreground transition-colors focus-within:bg-fill-2 hover:bg-fill-2">
        <Plus aria-hidden className="size-4 shrink-0" />
        <input
          ref={field}
          value={value}
          placeholder={`Add a ${noun}`}
          aria-label={`Add a ${noun}`}
          onChange={(event) => onValue(event.target.value)}
          onBlur={() => addsOnBlur && afterPress(add)}
          onKeyDown={onEnter(add)}
          className="h-full min-w-0 flex-1 bg-transparent text-small text-foreground outline-none"
        />
      </div>
    </PanelField>
  )
}
