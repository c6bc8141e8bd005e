import { useEffect, useEffectEvent, useRef } from 'react'
import type { RowIds } from '@/workspace/records/ids'
import type { RowCollection } from '@/workspace/records/rowCollection'
import { isRefused } from '@/workspace/records/sending/refused'
import type { RecordRow } from '@/workspace/records/types'
import { useDraftCheck } from '../panel/useDraft'

interface FreshRowsOptions<Row extends RecordRow> {
  /** The page type. */
  name: string
  ids: RowIds
  writes: RowCollection<Row>
  /** The row in the detail panel. */
  panelId: string | null
  /** Runs when an untouched row has been deleted. */
  onDrop?: (id: string) => void
}

interface FreshRows<Row> {
  /** Creates a row. With `deleteIfUntouched`, it is deleted again if the user enters nothing. */
  create: (row: Row, deleteIfUntouched: boolean, onStored?: (row: Row) => void) => void
  /** Deletes a new row if the user has entered nothing, unless the panel shows it. Returns whether it was deleted. */
  dropUntouched: (id: string) => boolean
}

/** Creates rows, and deletes those without any input when their panel, the page or the window closes. */
export function useFreshRows<Row extends RecordRow>(options: FreshRowsOptions<Row>): FreshRows<Row> {
  const { name, ids, writes, panelId, onDrop } = options
  const isTyping = useDraftCheck(name, ids)
  const fresh = useRef(new Map<string, string>())

  const drop = (id: string) => {
    const key = ids.key(id)
    const original = fresh.current.get(key)
    fresh.current.delete(key)
    const row = writes.rows().find((each) => each.id === ids.current(id))
    if (!original || !row || isTyping(row.id) || isRefused(row.id) || JSON.stringify(row) !== original)
      return false
    writes.delete.mutate(id)
    onDrop?.(id)
    return true
  }

  const dropUntouched = (id: string) => ids.current(id) !== panelId && drop(id)
  const dropLast = useEffectEvent(dropUntouched)
  const panelKey = panelId && ids.key(panelId)
  useEffect(() => {
    if (panelKey) return () => void dropLast(panelKey)
  }, [panelKey])
  const dropAll = useEffectEvent(() => [...fresh.current.keys()].forEach(drop))
  useEffect(() => {
    const leave = () => dropAll()
    addEventListener('pagehide', leave)
    return () => {
      removeEventListener('pagehide', leave)
      // Runs after the fields of the page have unmounted, since they save what was typed.
      setTimeout(leave)
    }
  }, [])

  return {
    create(row, deleteIfUntouched, onStored) {
      const key = ids.key(row.id)
      if (deleteIfUntouched) fresh.current.set(key, JSON.stringify(row))
      writes.create.mutate(row, {
        onSuccess(stored) {
          // If the server refused the row at first, the user may have changed it before it was created.
          if (fresh.current.has(key) && writes.isUnchanged(stored, row))
            fresh.current.set(key, JSON.stringify(stored))
          onStored?.(stored)
        },
      })
    },
    dropUntouched,
  }
}
