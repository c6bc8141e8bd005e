import { createContext, useContext } from 'react'
import type { HandleProps } from '@/lib/input/useReorderDrag'
import type { Autosave } from '@/workspace/writing/types'
import type { RowLink } from '@/workspace/records/types'
import type { Note } from '../../model'
import type { BlockActions } from './blockActions'
import type { BlockStore } from './blockStore'
import type { Held } from './held'

/** The block whose text is the start of a command, and which of the commands that fit is lit. */
export interface Slash {
  id: string
  query: string
  index: number
}

/** What every block of the sheet on screen shares. */
export interface Editor {
  draft: Autosave<Note>
  store: BlockStore
  slash: Held<Slash>
  focus: Held<{ id: string }>
  actions: BlockActions
  locked: boolean
  /** The size of the text, 1 being the usual one. */
  zoom: number
  /** Shows what a link names. */
  onOpen: (target: Pick<RowLink, 'pageId' | 'rowId'>) => void
}

export const EditorContext = createContext<Editor | null>(null)

export function useEditor(): Editor {
  const editor = useContext(EditorContext)
  if (!editor) throw new Error('Blocks stand in a BlockEditor')
  return editor
}

/** Apart from the rest, since it changes while a block is being dragged. Only the grip that is shown needs it. */
export const GripContext = createContext<((id: string) => HandleProps) | null>(null)
