/*
 * Edits the ordered list of sort rules, which the caller owns. Every action builds a new array and
 * passes it to `onRules`, and the menu changes once that array comes back as `rules`. The fields
 * that no rule uses yet feed both the picker that adds a rule and the pickers that replace a
 * rule's field, so neither can use a field twice.
 */
import { ArrowDown, ArrowUpDown, ArrowUp, ChevronDown, X } from 'lucide-react'
import { cx } from '@/lib/cx'
import { AddIcon, PickList, quietButtonStyles, ToolbarMenu } from './ToolbarMenu'
import type { SortRule } from '@/components/table/types'

export interface SortField {
  /**
   * Matched against the `field` of a rule.
   */
  id: string
  label: string
}

interface SortMenuProps {
  rules: readonly SortRule[]
  /**
   * Gets the complete new list, which is empty after "Clear".
   */
  onRules: (rules: SortRule[]) => void
  fields: readonly SortField[]
  describe: (rules: readonly SortRule[]) => string
  showLabel: boolean
  align: 'start' | 'end'
}

export function SortMenu({ rules, onRules, fields, describe, showLabel, align }: SortMenuProps) {
  // Without rules, this is every field. With the fields `due` and `title` and a rule for `due`,
  // only `title` is left.
  const free = fields.filter(({ id }) => rules.every((rule) => rule.field !== id))
  // Patches one rule and keeps its position and its other properties. Picking `due` in a
  // descending rule for `title` gives a descending rule for `due`.
  const change = (at: number, patch: Partial<SortRule>) =>
    onRules(rules.map((rule, index) => (index === at ? { ...rule, ...patch } : rule)))

  return (
    <ToolbarMenu
      label="Sort"
      title={`Sorted by ${describe(rules)}`}
      icon={<ArrowUpDown />}
      visibleLabel={showLabel ? (rules.length > 0 ? describe(rules) : 'Sort') : null}
      active={rules.length > 0}
      badge={!showLabel && rules.length > 1 ? rules.length : null}
      align={align}
    >
      {rules.length === 0 && (
        <p className="px-2 py-2 text-small text-muted-foreground">
          Sorted the way the rows were added. Add a rule to change that.
        </p>
      )}
      {rules.map((rule, index) => {
        // A rule whose field is not in `fields` shows the raw id, so it can still be recognised
        // and removed.
        const label = fields.find(({ id }) => id === rule.field)?.label ?? rule.field
        const down = rule.dir === 'desc'
        // The key is the position, not the field, so the row and its buttons stay mounted when
        // another field is picked.
        return (
          <div key={index} className="flex items-center gap-1 text-small">
            <span className="w-14 flex-none pl-2 text-muted-foreground">
              {index === 0 ? 'Sort by' : 'then'}
            </span>
            <PickList
              className="flex-1"
              items={free}
              empty="Nothing else to sort by"
              onPick={(field) => change(index, { field })}
            >
              <span className="truncate font-medium text-foreground">{label}</span>
              <ChevronDown className="size-3 flex-none" />
            </PickList>
            <button
              type="button"
              title={down ? 'Descending' : 'Ascending'}
              className={quietButtonStyles}
              onClick={() => change(index, { dir: down ? 'asc' : 'desc' })}
            >
              {down ? <ArrowDown className="size-3.5" /> : <ArrowUp className="size-3.5" />}
              {down ? 'Desc' : 'Asc'}
            </button>
            <button
              type="button"
              aria-label={`Remove ${label} sort`}
              className={cx(quietButtonStyles, 'w-[30px] flex-none justify-center px-0')}
              onClick={() => onRules(rules.filter((other) => other !== rule))}
            >
              <X className="size-3.5" />
            </button>
          </div>
        )
      })}
      <div className="-mx-2 mt-2 flex justify-between border-t border-border px-2 pt-2">
        <PickList
          items={free}
          empty="Every field is already in the sort"
          above
          onPick={(field) => onRules([...rules, { field, dir: 'asc' }])}
        >
          <AddIcon />
          Add sort
        </PickList>
        {rules.length > 0 && (
          <button type="button" className={quietButtonStyles} onClick={() => onRules([])}>
            Clear
          </button>
        )}
      </div>
    </ToolbarMenu>
  )
}
