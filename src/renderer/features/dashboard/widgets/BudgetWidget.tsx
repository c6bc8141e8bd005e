/*
 * Shows the transactions of the current month on a dashboard card, as an overview with limit
 * meters or as a list with a toolbar. `useWidgetRows` supplies the rows, the list, the toolbar
 * state and the open row, while the totals and meters are worked out here from all rows of the
 * page. Opening a row also mounts the detail panel next to the card, with balances read from the
 * whole ledger.
 */
import { ascending } from '@/components/table/toolbar/sorting'
import { transactions } from '@/features/budget/data'
import {
  categorySpend,
  dayOf,
  emptyTransaction,
  monthOf,
  readLedger,
  monthSpendOf,
  TRANSACTION_QUERY,
  type Transaction,
} from '@/features/budget/model'
import { TransactionDetailPanel } from '@/features/budget/panel'
import { limitOf, useBudgetSettings } from '@/features/budget/settings'
import { BudgetToolbar } from '@/features/budget/toolbar'
import { periodLabel } from '@/lib/periods'
import { useToday } from '@/lib/useToday'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useWidgetRows } from '../card/useWidgetRows'
import { WidgetCard } from '../card/WidgetCard'
import { WidgetList } from '../card/WidgetList'
import { NOTHING_MATCHES, WidgetNote } from '../card/WidgetNote'
import type { WidgetProps } from '../card/widgetProps'
import { limitMeters, MonthOverview } from './MonthOverview'
import { TransactionRow } from './TransactionRow'

/**
 * The first seven characters of a day are its month, so '2024-03-15' gives '2024-03'. The same
 * test scopes the list and selects the rows for the totals, which keeps both on the same month.
 */
const inMonth = (transaction: Transaction, today: string) => monthOf(transaction) === today.slice(0, 7)

const byDay = ascending(dayOf)
/**
 * Swapping the arguments turns the ascending order around. `toSorted` returns a new array, so the
 * rows passed in keep their order.
 */
const newestFirst = (all: readonly Transaction[]) => all.toSorted((a, b) => byDay(b, a))

/** Shows the current calendar month. */
export function BudgetWidget(props: WidgetProps) {
  const { page, view } = props
  const { settings } = useBudgetSettings(page.id)
  const { categories, currency } = settings
  const { openPageSettings } = usePageSettingsDialog()
  const today = useToday()
  const rows = useWidgetRows(props, {
    records: transactions,
    query: TRANSACTION_QUERY,
    vocabulary: categories,
    titleOf: ({ name }) => name,
    keepUntouched: true,
    scope: inMonth,
    rank: newestFirst,
  })
  const { all, ids, panelRow, toolbar } = rows
  // Filtered from `all` and not from `rows.visible`, so a search or filter in the toolbar leaves
  // the totals, the meters and the summary as they are.
  const month = all.filter((transaction) => inMonth(transaction, today))
  const meters = limitMeters(categories, categorySpend(month))
  // A limit that is used up exactly has a ratio of 1 and does not count as over. Spending 101 of
  // 100 gives 1.01 and does.
  const over = meters.filter(({ ratio }) => ratio > 1).length
  // Worked out only while a panel is open, since nothing else reads it. It takes all transactions
  // and not just this month's, because the balances build on the opening balance, which counts as
  // 0 if it is not set.
  const ledger = panelRow && readLedger(all, settings.openingBalance ?? 0, (id) => limitOf(categories, id))
  // Tells the two reasons for an empty list apart: with a search text or an active filter the note
  // says that nothing matches, otherwise that the month has no transactions.
  const isNarrowed = toolbar.query !== '' || TRANSACTION_QUERY.countFilters(toolbar.filters) > 0

  return (
    <>
      <WidgetCard
        {...props}
        {...rows.card}
        summary={over > 0 ? `${over} over limit` : null}
        toolbar={
          view.id === 'transactions'
            ? (tools) => (
                <BudgetToolbar
                  {...toolbar}
                  {...tools}
                  currency={currency}
                  scopeLabel={periodLabel('month', today)}
                  month={today}
                  onAdd={() => rows.add(emptyTransaction(settings.defaults))}
                />
              )
            : undefined
        }
      >
        {view.id === 'overview' ? (
          <MonthOverview month={month} meters={meters} currency={currency} />
        ) : rows.visible.length === 0 ? (
          <WidgetNote>{isNarrowed ? NOTHING_MATCHES : 'No transactions this month.'}</WidgetNote>
        ) : (
          <WidgetList {...rows.list}>
            {(transaction) => (
              <TransactionRow
                transaction={transaction}
                settings={settings}
                open={transaction === panelRow}
                onOpen={() => rows.open(transaction.id)}
              />
            )}
          </WidgetList>
        )}
      </WidgetCard>
      {panelRow && (
        <TransactionDetailPanel
          key={ids.key(panelRow.id)}
          {...rows.panel}
          transaction={panelRow}
          focusAmount
          balance={ledger?.balances.get(panelRow.id)}
          limitLeft={ledger?.limitsLeft.get(panelRow.id)}
          monthSpend={monthSpendOf(panelRow, all)}
          pageId={page.id}
          settings={settings}
          onPatch={rows.patch}
          onOpenSettings={() => void openPageSettings(page.id, 'categories')}
        />
      )}
    </>
  )
}
