/*
 * Offers a plus button whose popover takes a category and a monthly limit for it. The outer
 * component keeps whether the popover is open, while the form inside keeps the chosen category and
 * amount until both are set. Saving hands them to `onSetLimit` and then closes the popover. The
 * list of categories comes from the parent, so a category leaves it only when the parent passes a
 * new list.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { MoneyInput } from '@/components/ui/fields/MoneyInput'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import type { Currency, Minor } from '@/lib/money'
import type { BudgetCategory } from '../settings'

const OFFER = "Set a limit for a category that doesn't have one"

interface AddLimitPopoverProps {
  /** The categories without a limit. */
  categories: readonly BudgetCategory[]
  currency: Currency
  onSetLimit: (categoryId: string, limit: Minor) => void
}

export function AddLimitPopover(props: AddLimitPopoverProps) {
  const [open, setOpen] = useState(false)
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={OFFER}
        title={OFFER}
        className="fingertip grid size-6 place-items-center rounded-menu text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground data-[state=open]:bg-fill-3"
      >
        <Plus className="size-4" />
      </PopoverTrigger>
      <PopoverContent align="start" className="w-72 p-3">
        <NewLimit {...props} onDone={() => setOpen(false)} />
      </PopoverContent>
    </Popover>
  )
}

function NewLimit({
  categories,
  currency,
  onSetLimit,
  onDone,
}: AddLimitPopoverProps & { onDone: () => void }) {
  const [categoryId, setCategoryId] = useState<string | null>(null)
  // Zero means that no amount is entered yet. The input gets null in its place, and an emptied
  // input is turned back into 0, which disables Save.
  const [limit, setLimit] = useState<Minor>(0)
  // Takes the amount as an argument because the input submits its own value, which need not match
  // the `limit` of this render. The guard repeats the condition of the disabled button, since
  // submitting from the input bypasses that button.
  const save = (amount: Minor) => {
    if (categoryId === null || amount === 0) return
    onSetLimit(categoryId, amount)
    onDone()
  }
  return (
    <div className="flex flex-col gap-2">
      <p className="text-label text-muted-foreground">Monthly limit for</p>
      <ChoiceField
        aria-label="Category"
        options={categories}
        value={categoryId}
        closeOnChoice
        onChange={setCategoryId}
        onClear={() => setCategoryId(null)}
        placeholder="Pick a category"
        empty="Every category already has a limit."
      />
      <div className="flex items-center gap-2">
        <MoneyInput
          live
          aria-label="Monthly limit"
          className="flex-1"
          currency={currency}
          value={limit || null}
          onChange={(amount) => setLimit(amount ?? 0)}
          onSubmit={(amount) => save(amount ?? 0)}
        />
        <Button size="sm" disabled={categoryId === null || limit === 0} onClick={() => save(limit)}>
          Save
        </Button>
      </div>
    </div>
  )
}
