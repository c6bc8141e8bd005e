/*
 * Shows one transaction as a list row with its date, name, category and amount. The transaction
 * stores the id of its category, so the label and colour are looked up in the budget settings,
 * which also supply the currency.
 */
import { Pill } from '@/components/ui/Pill'
import { isIncome, kindMeta, type Transaction } from '@/features/budget/model'
import { categoryMeta, type BudgetSettings } from '@/features/budget/settings'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { formatMoney } from '@/lib/money'
import { RowTitle, WidgetRow } from '../card/WidgetRow'

interface TransactionRowProps {
  transaction: Transaction
  settings: BudgetSettings
  /** The side panel shows this transaction. */
  open: boolean
  onOpen: () => void
}

export function TransactionRow({ transaction, settings, open, onOpen }: TransactionRowProps) {
  const { date, name, categoryId, amount, kind } = transaction
  const category = categoryMeta(settings.categories, categoryId)
  // Decides both the sign and the colour; whatever is not income is shown as an expense. The
  // amount itself is formatted as it is stored.
  const income = isIncome(transaction)
  // The elements are in the order of the wide layout. In a narrow card the row becomes a grid of
  // three columns: the name spans two of them beside the amount, with the date and category below.
  // The explicit row numbers are needed to lift the name above the date, which precedes it here.
  return (
    <WidgetRow
      open={open}
      className="group-data-narrow/card:grid group-data-narrow/card:grid-cols-[auto_minmax(0,1fr)_auto] group-data-narrow/card:content-center group-data-narrow/card:gap-y-0.5"
    >
      <span className="min-w-22 shrink-0 text-small text-muted-foreground tabular-nums group-data-narrow/card:row-start-2">
        {formatDayDate(date)}
      </span>
      <RowTitle
        title={name}
        onOpen={onOpen}
        className="group-data-narrow/card:col-span-2 group-data-narrow/card:row-start-1"
      />
      <Pill
        color={category.color}
        title={category.label}
        className="max-w-28 shrink-0 group-data-narrow/card:col-span-2 group-data-narrow/card:max-w-full group-data-narrow/card:justify-self-start"
      >
        {category.label}
      </Pill>
      <span
        title={kindMeta(kind).label}
        className={cx(
          'min-w-17 shrink-0 text-right font-display font-medium tabular-nums group-data-narrow/card:col-start-3 group-data-narrow/card:row-start-1',
          income ? 'text-success-text' : 'text-danger-text',
        )}
      >
        {`${income ? '+' : '−'}${formatMoney(amount, settings.currency)}`}
      </span>
    </WidgetRow>
  )
}
