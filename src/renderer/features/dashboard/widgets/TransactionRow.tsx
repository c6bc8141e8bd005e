import { Pill } from '@/components/ui/Pill'
import { isIncome, kindMeta, type Transaction } from '@/features/budget/model'
import { categoryMeta, type BudgetSettings } from '@/features/budget/settings'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { formatMoney } from '@/lib/money'
import { RowTitle, WidgetRow } from '../widget/WidgetRow'

interface TransactionRowProps {
  transaction: Transaction
  settings: BudgetSettings
  /** It is the one in the side panel. */
  open: boolean
  onOpen: () => void
}

export function TransactionRow({ transaction, settings, open, onOpen }: TransactionRowProps) {
  const { date, name, categoryId, amount, kind } = transaction
  const category = categoryMeta(settings.categories, categoryId)
  const income = isIncome(transaction)
  return (
    <WidgetRow open={open}>
      <span className="min-w-20 shrink-0 text-small text-muted-foreground tabular-nums">
        {formatDayDate(date)}
      </span>
      <RowTitle title={name} onOpen={onOpen} />
      <Pill color={category.color} title={category.label} className="max-w-26 shrink-0">
        {category.label}
      </Pill>
      <span
        title={kindMeta(kind).label}
        className={cx(
          'min-w-17 shrink-0 text-right font-display font-medium tabular-nums',
          income ? 'text-success-text' : 'text-danger-text',
        )}
      >
        {`${income ? '+' : '−'}${formatMoney(amount, settings.currency)}`}
      </span>
    </WidgetRow>
  )
}
