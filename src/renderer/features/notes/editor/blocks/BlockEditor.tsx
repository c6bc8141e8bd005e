/*
 * Builds the state that the blocks of one mounted sheet share and renders a row for each block id,
 * in order. The store holds the blocks, two single-block states track the slash menu and the
 * focus, and the actions turn input into store changes. The rows get these through context and
 * only ids and flags as props, so each row reads its own block from the store. A new order from
 * dragging goes through `perform`, like other edits.
 */
import { useEffect, useRef, useState } from 'react'
import { useReorderDrag } from '@/lib/input/useReorderDrag'
import { usePhone } from '@/lib/useMediaQuery'
import { createBlockActions } from './blockActions'
import { orderBlocks } from './blockEdits'
import { BlockRow } from './BlockRow'
import { createBlockStore, useBlockIds } from './blockStore'
import { EditorContext, GripContext, type Editor, type SlashMenuState } from './EditorContext'
import { createActiveBlock } from './activeBlock'
import { useWritingPause } from './useWritingPause'

/**
 * In a sheet with more blocks than this, the browser skips those out of view. Otherwise it would lay out and paint all
 * of them at every keystroke.
 */
const LONG = 200

interface BlockEditorProps extends Pick<Editor, 'draft' | 'locked' | 'zoom' | 'onOpen'> {
  sheetId: string
}

/** The blocks of one sheet. Use the id of the sheet as the `key`: a mounted editor cannot change to another sheet. */
export function BlockEditor({ draft, sheetId, locked, zoom, onOpen }: BlockEditorProps) {
  const root = useRef<HTMLDivElement>(null)
  // The initializer runs only for the first render, so later values of `draft` and `sheetId` do
  // not reach the store. The actions get the same `slash` object as the context, which is how
  // closing the menu in an action reaches the row that shows it.
  const [{ store, slash, focus, actions }] = useState(() => {
    const store = createBlockStore(draft, sheetId)
    const slash = createActiveBlock<SlashMenuState>()
    return {
      store,
      slash,
      focus: createActiveBlock<{ id: string }>(),
      actions: createBlockActions(store, slash),
    }
  })
  useEffect(() => store.connect(), [store])
  const ids = useBlockIds(store)
  const paused = useWritingPause(root)
  const emptySheet = usePhone() ? 'phoneSheet' : 'sheet'
  // `orderBlocks` returns no caret, so `perform` does not place one after a drag.
  const { containerRef, draggingId, itemProps, handleProps } = useReorderDrag(
    ids.map((id) => ({ id })),
    (order) => actions.perform((blocks) => orderBlocks(blocks, order)),
  )

  return (
    <EditorContext value={{ draft, store, slash, focus, actions, locked, zoom, onOpen }}>
      <GripContext value={handleProps}>
        <div ref={root} data-blocks className="flex flex-1 flex-col pt-3" style={{ fontSize: `${zoom}rem` }}>
          <div
            ref={containerRef}
            data-long={ids.length > LONG || undefined}
            className="group/blocks [counter-reset:item]"
          >
            {ids.map((id, index) => {
              // A lone block gets the placeholder for an empty sheet, even during a pause. With
              // two or more, only the last row gets 'end', and only while writing is paused.
              const isLast = index === ids.length - 1
              return (
                <BlockRow
                  key={id}
                  {...itemProps(id)}
                  id={id}
                  isFirst={index === 0}
                  isLast={isLast}
                  lifted={draggingId === id}
                  placeholderKind={ids.length === 1 ? emptySheet : isLast && paused ? 'end' : undefined}
                />
              )
            })}
          </div>
          {!locked && (
            <button
              type="button"
              tabIndex={-1}
              aria-label="Write here"
              className="min-h-32 flex-1 cursor-text outline-none"
              onClick={actions.writeAtEnd}
            />
          )}
        </div>
      </GripContext>
    </EditorContext>
  )
}
