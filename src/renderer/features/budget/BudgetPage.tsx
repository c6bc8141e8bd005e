/*
 * Renders a budget page: the transactions of a chosen period, either as a table or as statistics.
 * The period and an anchor day are kept in tab state and decide which dates the page is about.
 * useRowsPage supplies the rows, useRowView narrows them to that span, and useRowGestures builds
 * on both, so the hooks run in that order. Running balances are read from all transactions rather
 * than the visible ones, and they reach the table cells through LedgerContext. Changing the period
 * in its control also thaws the rows and drops a date filter.
 */
import { ChartColumn, Maximize2, Minimize2, PiggyBank, Settings2, Table } from 'lucide-react'
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { RowsTable } from '@/components/page/rows/RowsTable'
import { useRowGestures } from '@/components/page/rows/useRowGestures'
import { useRowView } from '@/components/page/rows/useRowView'
import { FirstRows } from '@/components/page/states'
import { useRowsPage } from '@/components/page/useRowsPage'
import { ViewSwitch, type View } from '@/components/page/ViewSwitch'
import { IconButton } from '@/components/ui/IconButton'
import { formatDayDate, todayISO } from '@/lib/dates'
import { formatMoney } from '@/lib/money'
import { inSpan, normalizeAnchor, periodLabel, periodPhrase, periodRange, type Period } from '@/lib/periods'
import { useCanConfigurePage } from '@/workspace/focusMode'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useTabState } from '@/workspace/tabState'
import { useTabDay } from '@/workspace/useTabDay'
import type { PageProps } from '@/workspace/types'
import { BudgetSkeleton } from './BudgetSkeleton'
import { transactionsFromCsv, transactionsToCsv } from './csv'
import { transactions } from './data'
import { LedgerContext } from './LedgerContext'
import {
  categorySpend,
  dayOf,
  duplicateOf,
  emptyTransaction,
  kindMeta,
  readLedger,
  monthSpendOf,
  TRANSACTION_QUERY,
  within,
  type Transaction,
  type TransactionFilters,
} from './model'
import { LimitMeters } from './overview/LimitMeters'
import { PeriodControl } from './overview/PeriodControl'
import { summarise } from './overview/summary'
import { SummaryTiles } from './overview/SummaryTiles'
import { TransactionDetailPanel } from './panel'
import { limitOf, useBudgetSettings, type BudgetView } from './settings'
import { BudgetStats } from './stats/BudgetStats'
import { propertyTypes, TRANSACTION_COLUMNS } from './table/columns'
import { transactionMenu } from './transactionMenu'
import { BudgetToolbar } from './toolbar'

/**
 * BudgetPage compares these ids with the saved view: 'stats' selects the statistics, and anything
 * else ends up at the table.
 */
const VIEWS: readonly View<BudgetView>[] = [
  { id: 'table', label: 'Table', icon: Table, hint: 'Every transaction, in a ledger' },
  {
    id: 'stats',
    label: 'Statistics',
    icon: ChartColumn,
    hint: 'Where the money went, and how the period ran',
  },
]

/**
 * Keeps the kinds, categories and amounts but resets both date bounds, for a jump to a transaction
 * that may lie outside them.
 */
const withoutDates = (filters: TransactionFilters): TransactionFilters => ({ ...filters, dates: {} })

/** Other pages send a `title`, which is called `name` here. */
const withName = ({ title, ...fields }: Partial<Transaction> & { title?: string }): Partial<Transaction> =>
  title === undefined ? fields : { ...fields, name: title }

/**
 * A bare page has no tiles, limits, view switch or statistics. Its period control moves to the
 * frame's aside, and its toolbar receives the handler that opens the settings.
 */
export function BudgetPage({ page, space, bare = false }: PageProps) {
  const { settings, update: updateSettings } = useBudgetSettings(page.id)
  const { openPageSettings } = usePageSettingsDialog()
  const canConfigure = useCanConfigurePage()
  // The page id is part of the key, so two budget pages don't share a period, a day or the state
  // of the limits section.
  const key = `budget:${page.id}`
  const [period, setPeriod] = useTabState<Period>(`${key}:period`, 'month')
  const [tabDay, setAnchor] = useTabDay(`${key}:anchor`)
  const [limitsOpen, setLimitsOpen] = useTabState(`${key}:limits`, true)
  const anchor = normalizeAnchor(tabDay)
  const span = periodRange(period, anchor)
  const label = periodLabel(period, anchor)
  const phrase = periodPhrase(period, anchor)
  const { categories, currency } = settings
  // An unset opening balance counts as 0, so the ledger and the tiles can add to it directly.
  const openingBalance = settings.openingBalance ?? 0

  // `onReveal` uses `view`, which is declared further down. That works only because the callback
  // runs after this render has initialised it; calling it during useRowsPage would throw a
  // ReferenceError.
  const rows = useRowsPage<Transaction>({
    page,
    records: transactions,
    titleOf: ({ name }) => name,
    file: {
      // The file holds category labels and a currency code rather than ids, so writing and reading
      // both need the settings of this page.
      write: (all) => transactionsToCsv(all, settings),
      read: (text) => transactionsFromCsv(text, settings),
    },
    // Brings the page to the period around today, and leaves the length of the period as it is.
    onFill: () => setAnchor(todayISO()),
    // The row is made visible before it is shown, as it may lie in another period or be hidden by
    // a filter.
    onReveal(transaction, show) {
      view.ensureVisible(transaction)
      show()
    },
  })
  const { all, ids, locked } = rows

  const view = useRowView({
    rows,
    query: TRANSACTION_QUERY,
    vocabulary: categories,
    scope: {
      // Tests the parsed day and not the raw date, so '2026-03-31T18:00' still belongs to March.
      has: (transaction) => inSpan(dayOf(transaction), span),
      goTo(transaction, filters) {
        // With the period 'month' and a transaction on 10 April 2026, the anchor becomes that day
        // and the target span is April. The length of the period changes only if the date is
        // invalid.
        const day = dayOf(transaction)
        // A transaction without a valid date is only visible in "All time".
        const targetPeriod = day ? periodRange(period, day) : periodRange('all', anchor)
        if (day) setAnchor(day)
        else setPeriod('all')
        // The state set above takes effect with the next render, so `span` still holds the old
        // period here. The returned test therefore uses the target span. The date filter goes,
        // since it could hide the row again.
        return { has: (each) => inSpan(dayOf(each), targetPeriod), filters: withoutDates(filters) }
      },
    },
  })
  const { filters, onFilters } = view.toolbar
  // Follows each change made in the period control. A date filter for 1 to 5 March would leave
  // April empty, so its bounds are cleared. Without a bound there is nothing to clear, and the
  // filters are not touched.
  const leavePeriod = () => {
    rows.thaw()
    if (filters.dates.from || filters.dates.to) onFilters({ dates: {} })
  }

  const gestures = useRowGestures({
    rows,
    view,
    // Later spreads win: the given fields replace the page's defaults, and these replace the blank
    // values of emptyTransaction.
    createRow: (fields) => emptyTransaction({ ...settings.defaults, ...withName(fields) }),
    copyRow: duplicateOf,
    confirmDelete: settings.confirmDelete,
    describeRemoval: (transaction) =>
      `${kindMeta(transaction.kind).label} of ${formatMoney(transaction.amount, currency)} on ${formatDayDate(transaction.date)}. Every balance after it changes. You can undo it.`,
    keepUntouched: true,
    bare,
  })

  // A balance depends on every earlier transaction, so the ledger reads `all` and not just the
  // rows of the period. A limit of 0 means none: such expenses get a balance but no entry in
  // `limitsLeft`.
  const ledger = readLedger(all, openingBalance, (id) => limitOf(categories, id))
  const openCategories = () => void openPageSettings(page.id, 'categories')

  // Goes to one of two places: the frame's aside if the page is bare, or else above the tiles. The
  // buttons for width and settings exist only in the second case.
  const periodControl = (
    <PeriodControl
      period={period}
      anchor={anchor}
      onPeriod={(next) => {
        setPeriod(next)
        leavePeriod()
      }}
      onAnchor={(day) => {
        setAnchor(day)
        leavePeriod()
      }}
      actions={
        !bare && (
          <div className="flex">
            <IconButton
              label={rows.fullWidth ? 'Exit full width' : 'Full width'}
              title={
                rows.fullWidth ? 'Give the page its margins back' : 'Stretch the page across the whole window'
              }
              active={rows.fullWidth}
              className="max-md:hidden"
              onClick={rows.toggleFullWidth}
            >
              {rows.fullWidth ? <Minimize2 /> : <Maximize2 />}
            </IconButton>
            {canConfigure && (
              <IconButton
                label="Page settings"
                title={locked ? 'This page is locked' : 'Categories, limits, currency and behaviour'}
                disabled={locked}
                onClick={() => void openPageSettings(page.id)}
              >
                <Settings2 />
              </IconButton>
            )}
          </div>
        )
      }
    />
  )

  // Limits are monthly, so a day gets the meters of its whole month: 10 March shows the spending
  // of March. Other periods give null, which hides the meters.
  const limitMonth = period === 'day' || period === 'month' ? periodRange('month', anchor) : null
  // This is the transaction shown in the detail panel, not a function that opens one.
  const openTransaction = rows.panelRow

  // In the toolbar, the full width and settings handlers come after the spreads and so override
  // the ones from `gestures`. Limits are changed through an updater function, which edits the
  // settings it is handed instead of those captured by this render. A new key remounts the detail
  // panel, so its local state doesn't carry over to another transaction.
  return (
    <>
      <RowsPageFrame rows={rows} space={space} bare={bare} aside={bare && periodControl}>
        <RowsBody
          rows={rows}
          skeleton={<BudgetSkeleton />}
          empty={
            <FirstRows
              icon={PiggyBank}
              title="Nothing logged yet"
              description="Add what comes in and what goes out. The balance, the limits and both charts are worked out from the list — you never have to keep a total yourself."
              locked={locked}
              addLabel="New transaction"
              onAdd={gestures.toolbar.onAdd}
              onFill={rows.fill}
            />
          }
        >
          {!bare && (
            <div className="@container mb-4 flex flex-col gap-3.5">
              {periodControl}
              <SummaryTiles
                summary={summarise(all, openingBalance, period, anchor)}
                currency={currency}
                label={label}
                phrase={phrase}
              />
              {limitMonth && (
                <LimitMeters
                  categories={categories}
                  spending={categorySpend(within(all, limitMonth))}
                  currency={currency}
                  open={limitsOpen}
                  onToggle={() => setLimitsOpen(!limitsOpen)}
                  highlight={settings.highlightOverLimit}
                  note={period === 'day' ? `· so far in ${periodLabel('month', anchor)}` : undefined}
                  onSetLimit={
                    locked
                      ? undefined
                      : (id, limit) =>
                          updateSettings((now) => ({
                            ...now,
                            categories: now.categories.map((each) =>
                              each.id === id ? { ...each, limit } : each,
                            ),
                          }))
                  }
                />
              )}
              <ViewSwitch
                label="Budget view"
                views={VIEWS}
                value={settings.view}
                onChange={(next) => updateSettings({ view: next })}
              />
            </div>
          )}
          {settings.view === 'stats' && !bare ? (
            <BudgetStats all={all} settings={settings} period={period} anchor={anchor} />
          ) : (
            <LedgerContext value={{ ...ledger, currency }}>
              <RowsTable
                rows={rows}
                view={view}
                gestures={gestures}
                columns={TRANSACTION_COLUMNS}
                context={{ settings }}
                menu={transactionMenu}
                settings={settings}
                onSettings={updateSettings}
                vocabulary={{ items: categories, noun: 'categories', section: 'categories' }}
                propertyTypes={propertyTypes(currency)}
                place={phrase}
                bare={bare}
                toolbar={(width) => (
                  <BudgetToolbar
                    {...view.toolbar}
                    {...gestures.toolbar}
                    onToggleFullWidth={undefined}
                    onOpenSettings={bare ? gestures.toolbar.onOpenSettings : undefined}
                    width={width}
                    currency={currency}
                    scopeLabel={label}
                    month={anchor}
                  />
                )}
              />
            </LedgerContext>
          )}
        </RowsBody>
      </RowsPageFrame>

      {openTransaction && (
        <TransactionDetailPanel
          key={ids.key(openTransaction.id)}
          transaction={openTransaction}
          pageId={page.id}
          settings={settings}
          balance={ledger.balances.get(openTransaction.id)}
          limitLeft={ledger.limitsLeft.get(openTransaction.id)}
          monthSpend={monthSpendOf(openTransaction, all)}
          locked={locked}
          onPatch={rows.patch}
          onDelete={gestures.remove}
          onClose={rows.closePanel}
          onOpenSettings={openCategories}
        />
      )}
    </>
  )
}
