/*
 * Lays the notes out as a long list of cards under a toolbar. One measured width feeds both the
 * toolbar and the column count.
 */
import type { ReactNode } from 'react'
import { LongList } from '@/components/page/LongList'
import { useMeasuredWidth } from '@/lib/useMeasured'
import { useStable } from '@/lib/useStable'
import type { Note } from '../model'
import { cardHeight, columnsIn, GAP } from './cardHeight'
import { NoteCard, type CardTools } from './NoteCard'

interface NotesWallProps {
  notes: readonly Note[]
  reveal: { id: string } | null
  tools: CardTools
  toolbar: (width: number) => ReactNode
  /** Shown if there are no notes. */
  empty: ReactNode
}

/** The notes as a grid of cards. */
export function NotesWall({ notes, reveal, toolbar, empty, ...props }: NotesWallProps) {
  // Measured on the outer element, whose width the negative margin of the list does not change.
  const [wall, width] = useMeasuredWidth()
  // Keeps the identity of `tools` steady, which the memoized cards rely on.
  const tools = useStable(props.tools)
  // Includes the gap, because the wrapper of a card adds it as bottom padding.
  const height = cardHeight(tools.size) + GAP
  return (
    <div ref={wall}>
      <div className="mb-3.5 flex h-14 items-center border-b border-border *:w-full">{toolbar(width)}</div>
      {notes.length === 0 && empty}
      <div style={{ marginInline: -GAP / 2 }}>
        <LongList
          items={notes}
          keyOf={({ id }) => tools.keyOf(id)}
          heightOf={() => height}
          columns={columnsIn(width, tools.size)}
          reveal={reveal}
        >
          {(note) => (
            <div className="h-full" style={{ padding: `0 ${GAP / 2}px ${GAP}px` }}>
              <NoteCard note={note} tools={tools} />
            </div>
          )}
        </LongList>
      </div>
    </div>
  )
}
