import type { RowsPage } from '@/components/page/useRowsPage'
import { useFocusActive } from '@/workspace/focusMode'
import { useTabState } from '@/workspace/tabState'
import { diagramStyle, type Goal } from './model'

interface FoldedGoals {
  ids: readonly string[]
  toggle: (id: string) => void
  /** Whether all visible goals with a diagram are folded. Null if none has a diagram. */
  all: boolean | null
  toggleAll: () => void
}

const hasDiagram = ({ diagram }: Goal) => diagramStyle(diagram) !== 'none'

/**
 * Returns the goals whose steps are hidden in this tab. In focus mode these are all goals, until the user changes it.
 */
export function useFoldedGoals(
  { all, ids, name, page }: Pick<RowsPage<Goal>, 'all' | 'ids' | 'name' | 'page'>,
  visible: readonly Goal[],
): FoldedGoals {
  const focused = useFocusActive()
  const [stored, store] = useTabState<readonly string[] | null>(`${name}:${page.id}:collapsed`, null)
  const unset = focused ? all.filter(hasDiagram).map(({ id }) => id) : []
  const resolve = (storedIds: readonly string[] | null) => storedIds?.map(ids.current) ?? unset
  const folded = resolve(stored)
  const withDiagram = visible.filter(hasDiagram).map(({ id }) => id)
  const known = new Set(folded)
  const allFolded = withDiagram.length > 0 ? withDiagram.every((id) => known.has(id)) : null
  return {
    ids: folded,
    toggle: (id) =>
      store((storedIds) => {
        const now = resolve(storedIds)
        return now.includes(id) ? now.filter((other) => other !== id) : [...now, id]
      }),
    all: allFolded,
    toggleAll: () => store(allFolded ? [] : withDiagram),
  }
}
