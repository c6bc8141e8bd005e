import { createContext, useContext } from 'react'
import type { HandleProps } from '@/lib/input/useReorderDrag'
import type { Autosave } from '@/workspace/writing/types'
import type { RowLink } from '@/workspace/records/types'
import type { Note } from '../../model'
import type { BlockActions } from './blockActions'
import type { BlockStore } from './blockStore'
import type { ActiveBlock } from './activeBlock'

/** The open slash menu: the block that it belongs to, the text typed after the slash, and the highlighted command. */
export interface SlashMenuState {
  id: string
  query: string
  index: number
}

/** What all blocks of the open sheet share. */
export interface Editor {
  draft: Autosave<Note>
  store: BlockStore
  slash: ActiveBlock<SlashMenuState>
  focus: ActiveBlock<{ id: string }>
  actions: BlockActions
  locked: boolean
  /** The text size as a factor; 1 is the default. */
  zoom: number
  /** Opens the target of a link. */
  onOpen: (target: Pick<RowLink, 'pageId' | 'rowId'>) => void
}

export const EditorContext = createContext<Editor | null>(null)

export function useEditor(): Editor {
  const editor = useContext(EditorContext)
  if (!editor) throw new Error('Blocks must be rendered in a BlockEditor')
  return editor
}

/** Separate from `EditorContext`, since it changes while a block is dragged and only the visible grip needs it. */
export const GripContext = createContext<((id: string) => HandleProps) | null>(null)
