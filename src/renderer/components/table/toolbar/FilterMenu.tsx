/*
 * Draws the filter menu of a table's toolbar: a list of conditions that open in place to show
 * their options or their own editor, and a picker below them to add another. The filter values
 * belong to the caller and change only through `onFilters`; the menu itself remembers just which
 * conditions were added by hand and which one is open. A click on an option goes from `Condition`
 * to `choose`, which works out the next value and sends it up, and the result comes back down in
 * `filters`.
 */
import { Check, ChevronRight, ListFilter, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { afterChoice, clearedValue, isChosen, isSet, summaryOf, type FilterGroup } from './filters'
import { AddIcon, PickList, quietButtonStyles, ToolbarMenu } from './ToolbarMenu'

/**
 * Filter values by the key of their group. They are `unknown` because the shape differs by group,
 * so they are read through the helpers from `filters`.
 */
type Values = Readonly<Record<string, unknown>>

interface FilterMenuProps {
  groups: readonly FilterGroup[]
  filters: Values
  /**
   * Gets only the changed key, except from "Clear all", which sends all of `emptyFilters`. The
   * receiver has to merge it into the current filters.
   */
  onFilters: (partial: Values) => void
  emptyFilters: Values
  /**
   * Comes from the caller and not from `listed`: a condition without a value can be listed while
   * this is 0, and then there is no badge and no "Clear all".
   */
  count: number
  showLabel: boolean
  align: 'start' | 'end'
}

export function FilterMenu({
  groups,
  filters,
  onFilters,
  emptyFilters,
  count,
  showLabel,
  align,
}: FilterMenuProps) {
  // Conditions that were added stay in the list until they are removed, even without a value.
  const [added, setAdded] = useState<readonly string[]>([])
  // A single key, so at most one condition is open at a time; null when all are closed.
  const [openKey, setOpenKey] = useState<string | null>(null)
  // The open condition stays as well, or it would disappear from under the pointer when its last option is deselected.
  const listed = groups.filter(
    (group) => [...added, openKey].includes(group.key) || isSet(group, filters[group.key]),
  )
  // The picker offers only what is not listed yet, so a condition cannot be added twice. With
  // `due` and `tags` as groups and only `tags` listed, it offers `due`.
  const others = groups.filter((group) => !listed.includes(group))

  // Undoes all three things that keep a group in `listed`: its value, its key in `added`, and
  // being open. If one were left, the condition would stay in the menu.
  const remove = (group: FilterGroup) => {
    onFilters({ [group.key]: clearedValue(group) })
    setAdded(added.filter((key) => key !== group.key))
    setOpenKey(null)
  }
  // A group with several choices stays open, so that more can be picked. The next value is derived
  // from the current one, because picking an option that is already chosen deselects it.
  const choose = (group: FilterGroup, id: string) => {
    onFilters({ [group.key]: afterChoice(group, filters[group.key], id) })
    // If the choice has just cleared the value, the condition now stays listed only if its key is
    // in `added`.
    if (group.single) setOpenKey(null)
  }

  return (
    <ToolbarMenu
      label="Filter"
      icon={<ListFilter />}
      visibleLabel={showLabel ? 'Filter' : null}
      active={count > 0}
      badge={count > 0 ? count : null}
      align={align}
    >
      {listed.length === 0 && (
        <p className="px-2 py-2 text-small text-muted-foreground">
          No conditions yet. Add one to narrow the table.
        </p>
      )}
      <div data-lenis-prevent className="max-h-[60vh] min-h-0 overflow-y-auto">
        {listed.map((group) => (
          <Condition
            key={group.key}
            group={group}
            value={filters[group.key]}
            open={openKey === group.key}
            onToggle={() => setOpenKey(openKey === group.key ? null : group.key)}
            onChoose={(id) => choose(group, id)}
            onChange={(value) => onFilters({ [group.key]: value })}
            onRemove={() => remove(group)}
          />
        ))}
      </div>
      <div className="-mx-2 mt-2 flex justify-between border-t border-border px-2 pt-2">
        <PickList
          items={others.map(({ key, label }) => ({ id: key, label }))}
          empty="Every field is already filtered"
          above
          onPick={(key) => {
            // No value is reported here, so adding a condition does not change the rows until an
            // option is chosen.
            setAdded([...added, key])
            setOpenKey(key)
          }}
        >
          <AddIcon />
          Add condition
        </PickList>
        {count > 0 && (
          <button
            type="button"
            className={quietButtonStyles}
            onClick={() => {
              // One call with every empty value, not one call for each condition.
              onFilters(emptyFilters)
              // Without this, conditions added by hand would stay in the list with no value.
              setAdded([])
              setOpenKey(null)
            }}
          >
            Clear all
          </button>
        )}
      </div>
    </ToolbarMenu>
  )
}

interface ConditionProps {
  group: FilterGroup
  value: unknown
  open: boolean
  onToggle: () => void
  /**
   * Passes just the id of the option; the parent works out the new value from it.
   */
  onChoose: (id: string) => void
  /**
   * Passes the complete new value, for groups that bring their own editor in `render`.
   */
  onChange: (value: unknown) => void
  onRemove: () => void
}

/**
 * One condition of the menu. It holds no state: whether it is open and what its value is both come
 * from the parent.
 */
function Condition({ group, value, open, onToggle, onChoose, onChange, onRemove }: ConditionProps) {
  // This button stays in the page when the options close, so it can take over the focus from them.
  const line = useRef<HTMLButtonElement>(null)
  return (
    <div>
      <div className="flex items-center gap-1">
        <button
          ref={line}
          type="button"
          aria-expanded={open}
          className={cx(quietButtonStyles, 'min-w-0 flex-1 -outline-offset-2')}
          onClick={onToggle}
        >
          <span className="flex-none text-foreground">{group.label}</span>
          <span className="flex-none text-muted-foreground">is</span>
          <span
            className={cx(
              'truncate',
              isSet(group, value) ? 'font-medium text-foreground' : 'text-muted-foreground italic',
            )}
          >
            {summaryOf(group, value)}
          </span>
          <ChevronRight
            className={cx('ml-auto size-3.5 flex-none transition-transform', open && 'rotate-90')}
          />
        </button>
        <button
          type="button"
          aria-label={`Remove the ${group.label} condition`}
          className={cx(quietButtonStyles, 'w-[30px] flex-none justify-center px-0 -outline-offset-2')}
          onClick={onRemove}
        >
          <X className="size-3.5" />
        </button>
      </div>
      {open && (
        <div className="py-1 pl-2">
          {group.render
            ? group.render({ value, onChange })
            : group.options.map((option) => (
                <button
                  key={option.id}
                  type="button"
                  aria-pressed={isChosen(group, value, option.id)}
                  className={cx(quietButtonStyles, 'w-full -outline-offset-2')}
                  onClick={() => {
                    // A single choice closes the options, including the button that has the focus.
                    if (group.single) line.current?.focus()
                    onChoose(option.id)
                  }}
                >
                  {option.color ? (
                    <Pill color={option.color}>{option.label}</Pill>
                  ) : (
                    <span className="truncate">{option.label}</span>
                  )}
                  {isChosen(group, value, option.id) && (
                    <Check className="ml-auto size-4 flex-none text-primary-strong" />
                  )}
                </button>
              ))}
        </div>
      )}
    </div>
  )
}
