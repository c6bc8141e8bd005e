import { useLayoutEffect, useRef, useState } from 'react'
import { panelStyles } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { matchCommands } from './commands'
import { useEditor, type SlashMenuState } from './EditorContext'

/** The space in px that the full menu needs below its block. */
const ROOM = 260
/** The gaps in px above and below a menu that opens above its block. */
const EDGE = 8

/** The commands that match the typed text. The text field keeps the focus and handles the keys. */
export function SlashMenu({ slash, listId }: { slash: SlashMenuState; listId: string }) {
  const { actions, slash: store } = useEditor()
  const panel = useRef<HTMLDivElement>(null)
  const [above, setAbove] = useState(false)
  /** The space in px above the block. */
  const [room, setRoom] = useState<number>()
  const matches = matchCommands(slash.query)
  const count = matches.length

  useLayoutEffect(() => {
    const block = panel.current?.parentElement?.getBoundingClientRect()
    const view = panel.current?.closest('main')?.getBoundingClientRect()
    if (!block) return
    const below = innerHeight - block.bottom
    setAbove(below < ROOM && block.top > below)
    setRoom(block.top - (view?.top ?? 0) - EDGE)
  }, [count])

  return (
    <div
      ref={panel}
      data-lenis-prevent
      className={cx(
        panelStyles,
        'absolute left-0 z-20 max-h-64 w-72 max-w-full overscroll-contain p-[5px]',
        above ? 'bottom-full mb-1' : 'top-full mt-1',
      )}
      style={above ? { maxHeight: `min(16rem, ${room}px)` } : undefined}
      // Keeps the focus in the text.
      onPointerDown={(event) => event.preventDefault()}
      onMouseDown={(event) => event.preventDefault()}
    >
      {count === 0 ? (
        <p className="px-2.5 py-1.5 text-small text-muted-foreground">
          Nothing matches. Press Escape to keep the slash.
        </p>
      ) : (
        <div role="listbox" id={listId} aria-label="Blocks">
          {matches.map((command, index) => {
            const lit = index === slash.index
            return (
              <div
                key={command.id}
                role="option"
                id={lit ? `${listId}-lit` : undefined}
                aria-selected={lit}
                ref={lit ? (option) => option?.scrollIntoView({ block: 'nearest' }) : undefined}
                onPointerMove={() => {
                  if (!lit) store.set({ ...slash, index })
                }}
                onClick={() => actions.pick(slash.id, command)}
                className={cx(
                  'rounded-menu px-2.5 py-1.5 text-small/4.5 select-none',
                  lit && 'bg-soft-primary text-primary-strong',
                )}
              >
                {command.label}
                {command.hint && (
                  <span className="block text-label text-muted-foreground">{command.hint}</span>
                )}
              </div>
            )
          })}
        </div>
      )}
    </div>
  )
}
