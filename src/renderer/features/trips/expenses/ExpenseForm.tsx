import { Plus } from 'lucide-react'
import { useRef, useState } from 'react'
import { Button } from '@/components/ui/Button'
import { DateField } from '@/components/ui/fields/DateField'
import { Input } from '@/components/ui/fields/Input'
import { MoneyInput } from '@/components/ui/fields/MoneyInput'
import { SelectField } from '@/components/ui/fields/SelectField'
import { onEnter } from '@/lib/input/keys'
import { writeTyped } from '@/lib/input/writeTyped'
import type { Currency, Minor } from '@/lib/money'
import { useToday } from '@/lib/today'
import { EXPENSE_CATEGORIES, newId, type TripExpense } from '../model'

interface ExpenseFormProps {
  currency: Currency
  onAdd: (expense: TripExpense) => void
}

/** The next expense; its category and day are kept for the one after it. */
export function ExpenseForm({ currency, onAdd }: ExpenseFormProps) {
  const [name, setName] = useState('')
  const [amount, setAmount] = useState<Minor | null>(0)
  const [category, setCategory] = useState<string>('food')
  const [chosen, setChosen] = useState<string | null>(null)
  const today = useToday()
  const date = chosen ?? today
  const nameField = useRef<HTMLInputElement>(null)
  const isComplete = name.trim() !== '' && Boolean(amount)

  const add = () => {
    if (!isComplete || !amount) return
    const link = { transactionId: null, budgetPageId: null }
    const expense = { id: newId('e'), name: name.trim(), amount, date, category, notes: '', ...link }
    writeTyped(() => onAdd(expense))
    setName('')
    setAmount(0)
  }
  return (
    <div className="flex flex-wrap gap-2">
      <Input
        ref={nameField}
        aria-label="Expense"
        placeholder="What was it?"
        value={name}
        onChange={({ target }) => setName(target.value)}
        onKeyDown={onEnter(add)}
        className="h-8 flex-[1_1_7rem] rounded-control @max-xl:basis-full"
      />
      <MoneyInput
        live
        aria-label="Amount"
        value={amount || null}
        currency={currency}
        onChange={setAmount}
        onSubmit={() => {
          add()
          nameField.current?.focus()
        }}
        className="w-26"
      />
      <SelectField
        aria-label="Category"
        options={EXPENSE_CATEGORIES}
        value={category}
        onChange={setCategory}
        className="w-33"
      />
      <DateField aria-label="Day" value={date} onChange={setChosen} className="w-33" />
      <Button variant="secondary" size="sm" disabled={!isComplete} onClick={add}>
        <Plus />
        Add
      </Button>
    </div>
  )
}
