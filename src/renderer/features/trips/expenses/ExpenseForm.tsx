/*
 * Collects the fields of a new expense in a trip draft and passes the finished expense to `onAdd`.
 * The submit button and the Enter key share one completeness check, so an incomplete entry is not
 * added by either route. Submitting empties the name and the amount, while the category and the
 * day keep their values for the next entry.
 */
import { Plus } from 'lucide-react'
import { useRef } from 'react'
import { Button } from '@/components/ui/Button'
import { DateField } from '@/components/ui/fields/DateField'
import { Input } from '@/components/ui/fields/Input'
import { MoneyInput } from '@/components/ui/fields/MoneyInput'
import { SelectField } from '@/components/ui/fields/SelectField'
import { onEnter } from '@/lib/input/keys'
import { writeTyped } from '@/lib/input/writeTyped'
import type { Currency } from '@/lib/money'
import { useToday } from '@/lib/useToday'
import { useTripDraft } from '../detail/useTripDraft'
import { EXPENSE_CATEGORIES, newId, type TripExpense } from '../model'

interface ExpenseFormProps {
  currency: Currency
  onAdd: (expense: TripExpense) => void
}

/** The form for a new expense. It keeps the category and the day for the next one. */
export function ExpenseForm({ currency, onAdd }: ExpenseFormProps) {
  const draft = useTripDraft('expense', {
    name: { stored: '' },
    amount: { stored: '', exact: true },
    category: { stored: 'food', exact: true },
    date: { stored: useToday(), exact: true },
  })
  const name = draft.name.value.trim()
  // The draft holds the amount as text. An empty text gives 0 and an unreadable one gives NaN;
  // both fail `amount > 0`, and `amount || null` shows them as an empty field.
  const amount = Number(draft.amount.value)
  const nameField = useRef<HTMLInputElement>(null)
  const isComplete = name !== '' && amount > 0

  // Enter in the name field calls this directly, past the disabled state of the button, so
  // completeness is checked here as well.
  const add = () => {
    if (!isComplete) return
    const link = { transactionId: null, budgetPageId: null }
    const [category, date] = [draft.category.value, draft.date.value]
    const expense = { id: newId('e'), name, amount, date, category, notes: '', ...link }
    writeTyped(() => onAdd(expense))
    draft.name.onChange('')
    draft.amount.onChange('')
  }
  // Runs from the amount field or the button, where focus would otherwise stay; moving it to the
  // name lets the next expense be typed at once.
  const addAndGoOn = () => {
    add()
    nameField.current?.focus()
  }
  return (
    <div className="flex flex-wrap gap-2">
      <Input
        ref={nameField}
        aria-label="Expense"
        placeholder="What was it?"
        value={draft.name.value}
        onChange={({ target }) => draft.name.onChange(target.value)}
        onKeyDown={onEnter(add)}
        className="h-8 flex-[1_1_7rem] rounded-control @max-xl:basis-full"
      />
      <MoneyInput
        live
        aria-label="Amount"
        value={amount || null}
        currency={currency}
        onChange={(next) => draft.amount.onChange(String(next ?? ''))}
        onSubmit={addAndGoOn}
        className="w-26"
      />
      <SelectField
        aria-label="Category"
        options={EXPENSE_CATEGORIES}
        value={draft.category.value}
        onChange={draft.category.onChange}
        className="w-33"
      />
      <DateField aria-label="Day" value={draft.date.value} onChange={draft.date.onChange} className="w-33" />
      <Button variant="secondary" size="sm" disabled={!isComplete} onClick={addAndGoOn}>
        <Plus />
        Add
      </Button>
    </div>
  )
}
