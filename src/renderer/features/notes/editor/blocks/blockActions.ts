import type { KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { isInEdgeLine } from '@/lib/input/caretLine'
import { historyKey, isComposing } from '@/lib/input/keys'
import { isVoidBlock, type Block } from '../../model'
import { appendText, joinWithPrevious, patchBlock, runCommand, splitBlock, type Edit } from './blockEdits'
import type { BlockStore } from './blockStore'
import { matchCommands, readTyped, type BlockCommand } from './commands'
import type { SlashMenuState } from './EditorContext'
import type { ActiveBlock } from './activeBlock'
import { placeCaret } from './placeCaret'

/** What the user can do with the blocks of a sheet. */
export interface BlockActions {
  /** Applies an edit and places the caret. Does nothing if the edit returns null. */
  perform: (edit: (blocks: readonly Block[]) => Edit | null) => void
  patch: (id: string, fields: Partial<Block>) => void
  /**
   * Stores the new text of a block and runs a command or shortcut in it, but not while an input method composes a word.
   */
  type: (id: string, text: string, composing: boolean) => void
  handleKey: (id: string, event: KeyboardEvent<HTMLTextAreaElement>) => void
  /** Runs a command that was chosen in the slash menu. */
  pick: (id: string, command: BlockCommand) => void
  /** Puts the caret into an empty text at the end of the sheet, and adds one if there is none. */
  writeAtEnd: () => void
}

export function createBlockActions(store: BlockStore, slash: ActiveBlock<SlashMenuState>): BlockActions {
  const perform: BlockActions['perform'] = (edit) => {
    const result = edit(store.blocks())
    if (!result) return
    // The new field must be there before the next key is pressed.
    flushSync(() => store.change(result.blocks))
    if (result.caret) placeCaret(result.caret)
  }

  /** Blocks whose slash menu was closed with Escape: their slash is plain text. */
  const dismissed = new Set<string>()

  const pick: BlockActions['pick'] = (id, command) => {
    slash.set(null)
    perform((blocks) => runCommand(blocks, id, command, true))
  }

  /** Returns whether the slash menu has handled the key. */
  function handleMenuKey(key: string): boolean {
    const open = slash.get()
    if (!open) return false
    if (key === 'Escape') {
      dismissed.add(open.id)
      slash.set(null)
      return true
    }
    const matches = matchCommands(open.query)
    const chosen = matches[open.index]
    if (!chosen) return false
    const highlight = (by: number) =>
      slash.set({ ...open, index: (open.index + by + matches.length) % matches.length })
    if (key === 'ArrowDown') highlight(1)
    else if (key === 'ArrowUp') highlight(-1)
    else if (key === 'Enter' || key === 'Tab') pick(open.id, chosen)
    else return false
    return true
  }

  /** Moves the caret from the first or last line to the text above or below. Returns whether it has moved. */
  function moveToNeighbour(id: string, field: HTMLTextAreaElement, up: boolean) {
    const ids = store.ids()
    const next = store.block(ids[ids.indexOf(id) + (up ? -1 : 1)] ?? '')
    if (!next || isVoidBlock(next) || !isInEdgeLine(field, up ? 'first' : 'last')) return false
    placeCaret({ id: next.id, at: up ? 'end' : 0 })
    return true
  }

  function handleTextKey(id: string, event: KeyboardEvent<HTMLTextAreaElement>): boolean {
    const { key, shiftKey, ctrlKey, metaKey, altKey, currentTarget: field } = event
    const { selectionStart: at, selectionEnd } = field
    if (key === 'Enter' && !shiftKey) perform((blocks) => splitBlock(blocks, id, at))
    else if (key === 'Backspace' && at === 0 && selectionEnd === 0)
      perform((blocks) => joinWithPrevious(blocks, id))
    // With a modifier key, the arrows select text or do what the system defines.
    else if ((key === 'ArrowUp' || key === 'ArrowDown') && !(shiftKey || ctrlKey || metaKey || altKey))
      return moveToNeighbour(id, field, key === 'ArrowUp')
    else {
      if (key === 'Escape') field.blur()
      return false
    }
    return true
  }

  return {
    perform,
    pick,
    patch: (id, fields) => store.change(patchBlock(store.blocks(), id, fields).blocks),
    type(id, text, composing) {
      const block = store.block(id)
      if (!block) return
      if (!text.startsWith('/')) dismissed.delete(id)
      if (block.type === 'text' && !composing && !dismissed.has(id)) {
        const typed = readTyped(text)
        if (typed.kind === 'command') {
          pick(id, typed.command)
          return
        }
        if (typed.kind === 'query') slash.set({ id, query: typed.query, index: 0 })
        else if (slash.get()?.id === id) slash.set(null)
        if (typed.kind === 'shortcut') {
          perform((blocks) => runCommand(blocks, id, typed, true))
          return
        }
      }
      if (text !== block.text) store.change(patchBlock(store.blocks(), id, { text }).blocks)
    },
    handleKey(id, event) {
      if (isComposing(event)) return
      // Undo and redo change the text that the menu was opened for.
      if (historyKey(event.nativeEvent)) slash.set(null)
      const isForMenu = slash.get()?.id === id && handleMenuKey(event.key)
      if (isForMenu || handleTextKey(id, event)) event.preventDefault()
    },
    writeAtEnd() {
      const last = store.blocks().at(-1)
      if (last?.type === 'text' && !last.text) placeCaret({ id: last.id, at: 'end' })
      else perform(appendText)
    },
  }
}
