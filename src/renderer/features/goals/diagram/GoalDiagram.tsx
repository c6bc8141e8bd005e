/*
 * Lays out the goals page as one card: the toolbar, a long list with a section per goal, and a
 * button to add a goal. The card measures its own width, which goes to the toolbar, to the height
 * calculation and to each section. The list gets the height of a section from a calculation and
 * not from the drawn section, so both must work from the same inputs.
 */
import { Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { LongList } from '@/components/page/LongList'
import { cx } from '@/lib/cx'
import { useToday } from '@/lib/useToday'
import { useMeasuredWidth } from '@/lib/useMeasured'
import { usePhone } from '@/lib/useMediaQuery'
import { useStable } from '@/lib/useStable'
import { useCanCreate } from '@/workspace/focusMode'
import type { RowIds } from '@/workspace/records/ids'
import type { Goal } from '../model'
import { GoalSection, type GoalActions } from './GoalSection'
import { sectionHeight } from './sectionHeight'

/**
 * The parent owns the selection, the folded goals and the actions; this component keeps none of
 * them itself.
 */
interface GoalDiagramProps {
  goals: readonly Goal[]
  ids: RowIds
  highlightBehind: boolean
  locked: boolean
  selectedId: string | null
  foldedIds: readonly string[]
  actions: GoalActions
  onAdd: () => void
  reveal: { id: string } | null
  /**
   * Called with the measured width of the card, so that the controls can adapt to the card and not
   * to the window.
   */
  toolbar: (width: number) => ReactNode
  /** Shown if no goal matches. */
  empty: ReactNode
}

/** All goals below each other, each with a diagram of its steps. */
export function GoalDiagram(props: GoalDiagramProps) {
  const { goals, ids, highlightBehind, locked, selectedId, foldedIds, onAdd, reveal, toolbar, empty } = props
  const [card, width] = useMeasuredWidth()
  const today = useToday()
  const phone = usePhone()
  const canCreate = useCanCreate()
  // GoalSection is memoised, and a new actions object on each render would make every mounted
  // section render again.
  const actions = useStable(props.actions)
  // A set, because each goal is looked up both for its height and for its section.
  const folded = new Set(foldedIds)
  // Shared by sectionHeight and GoalSection. If one of them got other values, the sections would
  // no longer fit the heights that the list reserves for them.
  const layout = { width, phone, locked }
  return (
    <div ref={card} className="overflow-clip rounded-card border border-border bg-card shadow-card">
      <div className="flex h-13 items-center border-b border-border pr-[9px] pl-2.5 *:w-full md:h-14 md:pr-[11px] md:pl-3">
        {toolbar(width)}
      </div>
      {goals.length === 0 && empty}
      <LongList
        items={goals}
        keyOf={({ id }) => ids.key(id)}
        heightOf={(goal) => sectionHeight(goal, { ...layout, folded: folded.has(goal.id) })}
        width={width}
        reveal={reveal}
      >
        {(goal) => (
          <GoalSection
            {...layout}
            goal={goal}
            today={today}
            highlightBehind={highlightBehind}
            selected={goal.id === selectedId}
            folded={folded.has(goal.id)}
            actions={actions}
          />
        )}
      </LongList>
      {canCreate && goals.length > 0 && (
        <button
          type="button"
          aria-disabled={locked || undefined}
          title={locked ? 'This page is locked' : undefined}
          onClick={locked ? undefined : onAdd}
          className={cx(
            'flex h-11 w-full items-center gap-2 rounded-b-card px-4 text-small text-muted-foreground focus-ring -outline-offset-2 transition-colors',
            locked ? 'opacity-50' : 'hover:bg-fill-1 hover:text-foreground',
          )}
        >
          <Plus className="size-4" />
          Add a new goal
        </button>
      )}
    </div>
  )
}
