import { useSyncExternalStore } from 'react'
import type { Autosave } from '@/workspace/writing/types'
import { sheetOf, type Block, type Note } from '../../model'

/** The blocks of one sheet. A component that uses one of them renders again only when that block changes. */
export interface BlockStore {
  /** The current blocks, even if the store is not connected. */
  blocks: () => readonly Block[]
  change: (blocks: readonly Block[]) => void
  block: (id: string) => Block | undefined
  ids: () => readonly string[]
  /** Subscribes to one block or, with null, to the ids of all blocks and their order. */
  subscribe: (id: string | null, listener: () => void) => () => void
  /** Updates the store whenever the note changes, until the returned function is called. */
  connect: () => () => void
}

const idsOf = (blocks: readonly Block[]) => blocks.map(({ id }) => id)

export function createBlockStore(draft: Autosave<Note>, sheetId: string): BlockStore {
  const read = (): readonly Block[] => sheetOf(draft.row(), sheetId).blocks
  let blocks = read()
  let ids = idsOf(blocks)
  let byId = new Map(blocks.map((block) => [block.id, block]))
  const listeners = new Map<string | null, Set<() => void>>()
  const notify = (id: string | null) => {
    for (const listener of [...(listeners.get(id) ?? [])]) listener()
  }

  function update() {
    const next = read()
    if (next === blocks) return
    const before = byId
    blocks = next
    byId = new Map(next.map((block) => [block.id, block]))
    if (next.length !== ids.length || next.some(({ id }, at) => id !== ids[at])) {
      ids = idsOf(next)
      notify(null)
    }
    for (const [id, block] of byId) if (before.get(id) !== block) notify(id)
  }

  return {
    blocks: read,
    block: (id) => byId.get(id),
    ids: () => ids,
    change: (next) =>
      draft.edit(({ sheets }) => ({
        sheets: sheets.map((sheet) => (sheet.id === sheetId ? { ...sheet, blocks: [...next] } : sheet)),
      })),
    subscribe(id, listener) {
      const own = listeners.get(id) ?? new Set()
      listeners.set(id, own.add(listener))
      return () => {
        own.delete(listener)
        if (own.size === 0) listeners.delete(id)
      }
    },
    connect() {
      update()
      return draft.subscribe(update)
    },
  }
}

export const useBlock = ({ subscribe, block }: BlockStore, id: string) =>
  useSyncExternalStore(
    (listener) => subscribe(id, listener),
    () => block(id),
  )

export const useBlockIds = ({ subscribe, ids }: BlockStore) =>
  useSyncExternalStore((listener) => subscribe(null, listener), ids)
