import { Maximize2, Minimize2, Plus, Settings2, ExternalLink } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { cx } from '@/lib/cx'
import { useCanConfigurePage, useCanCreate } from '@/workspace/focusMode'
import type { FilterGroup } from './filters'
import { FilterMenu } from './FilterMenu'
import { IconButton } from '@/components/ui/IconButton'
import { SearchField } from './SearchField'
import { SortMenu, type SortField } from './SortMenu'
import type { SortRule } from '@/components/table/types'
import { useSearching } from './useSearching'

/**
 * The widths in px from which there is room for the add button's label, the full-width button, and the labels of filter
 * and sort.
 */
const ADD_LABEL = 420
const FULL_WIDTH = 520
const MENU_LABELS = 860

export interface TableToolbarProps<Filters extends object> {
  /** The available width in px, which decides what is shown. */
  width: number
  menuAlign?: 'start' | 'end' | undefined
  /** A smaller version for dashboard widgets. */
  compact?: boolean | undefined
  /** What a row is called, such as "task". */
  noun?: string | undefined
  addLabel?: string | undefined
  query: string
  onQuery: (text: string) => void
  filters: Filters
  /** Called with only the changed fields, or with all of `emptyFilters`. */
  onFilters: (partial: Partial<Filters>) => void
  groups: readonly FilterGroup[]
  emptyFilters: Filters
  filterCount?: number | undefined
  sorts?: readonly SortRule[] | null | undefined
  onSorts: (rules: SortRule[]) => void
  sortFields: readonly SortField[]
  describeSorts: (rules: readonly SortRule[]) => string
  onAdd: () => void
  locked?: boolean | undefined
  /** Controls of the current view, shown before the other buttons on the right. */
  viewActions?: ReactNode
  fullWidth?: boolean | undefined
  onToggleFullWidth?: (() => void) | undefined
  onOpenTableTab?: (() => void) | undefined
  onOpenSettings?: (() => void) | undefined
}

/** The controls above a table: add, search, filter and sort, then the buttons of the page. */
export function TableToolbar<Filters extends object>(props: TableToolbarProps<Filters>) {
  const {
    width,
    menuAlign = 'start',
    compact = false,
    noun = 'row',
    locked = false,
    fullWidth = false,
  } = props
  const { onToggleFullWidth, onOpenTableTab, onOpenSettings } = props
  const canCreate = useCanCreate()
  const canConfigure = useCanConfigurePage()
  const [searching, setSearching] = useSearching(props.query)
  const showLabels = width >= MENU_LABELS
  const addLabel = props.addLabel ?? `New ${noun}`

  return (
    <div
      role="toolbar"
      aria-label={`${noun} tools`}
      data-compact={compact || undefined}
      className="flex min-w-0 items-center gap-1.5 data-compact:gap-1.25"
    >
      {canCreate && (
        <Button
          variant={compact ? 'soft' : 'primary'}
          size="sm"
          aria-label={addLabel}
          aria-disabled={locked || undefined}
          title={locked ? 'This page is locked' : addLabel}
          className={cx('min-w-9 pl-2.5', compact && 'h-7 rounded-menu px-2')}
          onClick={() => props.onAdd()}
        >
          <Plus />
          {width >= ADD_LABEL && <span>{addLabel}</span>}
        </Button>
      )}
      <SearchField
        noun={noun}
        query={props.query}
        onQuery={props.onQuery}
        open={searching}
        onOpen={setSearching}
      />
      <span className="mr-1.5 ml-1 h-[18px] w-px flex-none bg-border" />
      <FilterMenu
        groups={props.groups}
        filters={props.filters as Readonly<Record<string, unknown>>}
        onFilters={(partial) => props.onFilters(partial as Partial<Filters>)}
        emptyFilters={props.emptyFilters as Readonly<Record<string, unknown>>}
        count={props.filterCount ?? 0}
        showLabel={showLabels}
        align={menuAlign}
      />
      <SortMenu
        rules={props.sorts ?? []}
        onRules={props.onSorts}
        fields={props.sortFields}
        describe={props.describeSorts}
        showLabel={showLabels}
        align={menuAlign}
      />
      <span className={cx('transition-[flex-grow] duration-200', searching ? 'grow-0' : 'grow')} />
      {/* While the search field is open in a narrow toolbar, it takes the space of these buttons. */}
      <div className={cx('flex flex-none items-center gap-1', searching && width < ADD_LABEL && 'hidden')}>
        {props.viewActions}
        {onToggleFullWidth && width >= FULL_WIDTH && (
          <IconButton
            label={fullWidth ? 'Exit full width' : 'Full width'}
            title={fullWidth ? 'Give the page its margins back' : 'Stretch the table across the whole window'}
            active={fullWidth}
            onClick={() => onToggleFullWidth()}
          >
            {fullWidth ? <Minimize2 /> : <Maximize2 />}
          </IconButton>
        )}
        {onOpenTableTab && (
          <IconButton
            label="Open full table"
            title="Open just the table in a new tab"
            onClick={() => onOpenTableTab()}
          >
            <ExternalLink />
          </IconButton>
        )}
        {onOpenSettings && canConfigure && (
          <IconButton
            label={`${noun} settings`}
            title={
              locked ? 'This page is locked' : `${noun.charAt(0).toUpperCase()}${noun.slice(1)} settings`
            }
            disabled={locked}
            onClick={() => onOpenSettings()}
          >
            <Settings2 />
          </IconButton>
        )}
      </div>
    </div>
  )
}
