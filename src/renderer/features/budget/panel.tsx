/*
 * Renders the panel of one transaction, with editable fields above a short account of what it did
 * to the balance and to the limit of its category. Amount, name and note go through `useDraft`,
 * whose `write` callbacks turn text into a patch; type, date and category patch directly. Edits
 * leave through `onPatch` together with the transaction's id, and the panel shows the saved values
 * that the parent passes back. The figures of the account at the end come in as props and are not
 * calculated here.
 */
import { DayField } from '@/components/page/panel/DayField'
import {
  GrowingText,
  NotesText,
  PanelField,
  PanelPair,
  borderlessStyles,
} from '@/components/page/panel/panelFields'
import { PanelBoundary } from '@/components/page/panel/PanelBoundary'
import { PanelFrame } from '@/components/page/panel/PanelFrame'
import { useDraft, type DraftProps } from '@/components/page/panel/useDraft'
import { ChoiceField, ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import { TypedInput } from '@/components/ui/fields/TypedInput'
import { saveOnBlur } from '@/components/ui/fields/saveOnBlur'
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import {
  amountText,
  formatBalance,
  formatMoney,
  parseAmount,
  sanitiseAmount,
  type Currency,
  type Minor,
} from '@/lib/money'
import { periodLabel } from '@/lib/periods'
import { transactions } from './data'
import { isIncome, KINDS, kindMeta, monthOf, type Transaction } from './model'
import { LimitMeter } from './overview/LimitMeter'
import { categoryMeta, type BudgetSettings } from './settings'

/**
 * Figures that the caller works out from the ledger. Without a `balance`, the panel says that the
 * transaction is not in the ledger yet. Without `limitLeft`, it leaves out what remained of the
 * limit.
 */
interface Effect {
  /** The account balance after the transaction. */
  balance: Minor | undefined
  /** What is left of the category's limit after the transaction. */
  limitLeft: Minor | undefined
  /** Everything that was spent on the category in the same month. */
  monthSpend: Minor
}

interface TransactionDetailPanelProps extends Effect {
  /**
   * Use `ids.key(transaction.id)` as the React key of the panel, so that it stays mounted when the transaction's id
   * changes.
   */
  transaction: Transaction
  /** The page that the transaction belongs to. */
  pageId: string
  settings: BudgetSettings
  locked?: boolean | undefined
  /** Focuses the amount, even if the transaction has no name yet. */
  focusAmount?: boolean | undefined
  /**
   * Receives just the changed fields, not a whole transaction.
   */
  onPatch: (id: string, fields: Partial<Transaction>) => void
  onDelete: (id: string) => void
  onClose: () => void
  /** Opens the page's settings at the categories. */
  onOpenSettings: () => void
}

/** The detail panel of a transaction. */
export const TransactionDetailPanel = (props: TransactionDetailPanelProps) => (
  <PanelBoundary {...props} records={transactions} id={props.transaction.id}>
    <TransactionPanel {...props} />
  </PanelBoundary>
)

/**
 * Decides where the focus goes. `focusAmount` sends it to the amount. Otherwise an empty name gets
 * it, and a transaction with a name but an amount of 0 sends it to the amount. These rules never
 * pick both fields, but a draft can also ask for focus through its own `autoFocus`.
 */
function TransactionPanel(props: TransactionDetailPanelProps) {
  const { transaction, pageId, settings, focusAmount = false, onDelete, onClose, onOpenSettings } = props
  const { id, name, notes, amount, kind, date, categoryId } = transaction
  // The category of a transaction may be absent from `categories`. The category field then adds an
  // entry from `categoryMeta` to its options, so that the current value still has a matching
  // option. A null category needs no such entry, as the placeholder covers it.
  const { categories, currency } = settings
  const patch = (fields: Partial<Transaction>) => props.onPatch(id, fields)
  // Each `stored` is the saved value as text, and each `write` turns edited text back into a
  // patch. Name and note are trimmed only when they are written, so spaces at the end don't vanish
  // while the user is typing.
  const draft = useDraft(transactions, pageId, id, {
    amount: {
      stored: amountText(amount),
      number: true,
      write(text) {
        const typed = parseAmount(text)
        // Nothing is written if `parseAmount` gives null, so the saved amount stays. Text that
        // only spells the same amount differently makes no patch either. Zero is a valid amount
        // and does get written.
        if (typed !== null && typed !== amount) patch({ amount: typed })
      },
    },
    name: { stored: name, write: (text) => patch({ name: text.trim() }) },
    notes: { stored: notes, write: (text) => patch({ notes: text.trim() }), limit: 'text' },
  })

  return (
    <PanelFrame records={transactions} locked={props.locked} onDelete={() => onDelete(id)} onClose={onClose}>
      <PanelField label="Amount">
        {/* If a transaction has a name but no amount, the user enters the amount next. */}
        <AmountText
          {...draft.amount}
          autoFocus={focusAmount || (name !== '' && amount === 0) || draft.amount.autoFocus}
          currency={currency}
          income={isIncome(transaction)}
        />
      </PanelField>
      <PanelField label="Type">
        <KindChoice value={kindMeta(kind).id} onChange={(next) => patch({ kind: next })} />
      </PanelField>
      <PanelField label="Name">
        <GrowingText
          {...draft.name}
          aria-label="Name"
          placeholder="What was it?"
          autoFocus={(!focusAmount && !name) || draft.name.autoFocus}
          className="font-medium"
        />
      </PanelField>
      <PanelPair>
        <PanelField label="Date">
          <DayField required label="Date" value={date} onChange={(day) => day && patch({ date: day })} />
        </PanelField>
        <PanelField label="Category">
          <ChoiceField
            aria-label="Category"
            className={borderlessStyles}
            options={
              categoryId === null || categories.some((category) => category.id === categoryId)
                ? categories
                : [...categories, categoryMeta(categories, categoryId)]
            }
            value={categoryId}
            onChange={(next) => patch({ categoryId: next })}
            placeholder="Uncategorised"
            empty="No categories on this page yet."
            onClear={categoryId === null ? undefined : () => patch({ categoryId: null })}
            footer={<ManageChoicesLink label="Edit categories and limits" onOpenSettings={onOpenSettings} />}
          />
        </PanelField>
      </PanelPair>
      <PanelField label="Note">
        <NotesText
          {...draft.notes}
          aria-label="Note"
          placeholder="What it was for, or who owes you for it."
          rows={3}
        />
      </PanelField>
      <TransactionEffect {...props} />
    </PanelFrame>
  )
}

interface AmountTextProps extends DraftProps {
  currency: Currency
  /**
   * Only colours the amount. The text stays the same.
   */
  income: boolean
}

/**
 * `onChange` and `onCommit` are taken out of the props because both are wrapped: typed text goes
 * through `sanitiseAmount`, along with the text before the edit, and committing goes through
 * `saveOnBlur`. The other props are spread first, so the attributes set after them win. On focus,
 * an amount of 0 is selected so that typing replaces it. Empty text gets a size of 4, the length
 * of the placeholder.
 */
function AmountText({ currency, income, onChange, onCommit, ...props }: AmountTextProps) {
  // Placed before or after the input, depending on `currency.position`.
  const symbol = <span className="shrink-0 text-muted-foreground">{currency.symbol}</span>
  return (
    <div className={cx('flex items-baseline gap-1 font-display text-dialog', income && 'text-success-text')}>
      {currency.position === 'before' && symbol}
      <TypedInput
        {...props}
        size={props.value.length || 4}
        aria-label="Amount"
        inputMode="decimal"
        autoComplete="off"
        placeholder="0.00"
        onFocus={({ currentTarget }) => parseAmount(currentTarget.value) === 0 && currentTarget.select()}
        onChange={({ target }) => onChange(sanitiseAmount(target.value, props.value))}
        {...saveOnBlur(onCommit)}
        className="field-sizing-content h-9 max-w-full min-w-16 rounded-control bg-transparent px-1 tabular-nums focus-ring-field transition-colors hover:bg-fill-2"
      />
      {currency.position === 'after' && symbol}
    </div>
  )
}

interface KindChoiceProps {
  value: Transaction['kind']
  onChange: (kind: Transaction['kind']) => void
}

/**
 * Uses real radio inputs that are hidden visually, so the browser provides the arrow keys and the
 * semantics, with the shared `name` making them one group. The label takes the clicks and draws
 * the focus outline for its input. It is `relative` so that the absolutely positioned input stays
 * at its pill. The checked radio follows `value`, so a choice shows once the parent has taken it
 * over.
 */
function KindChoice({ value, onChange }: KindChoiceProps) {
  return (
    <div role="radiogroup" aria-label="Type" className="flex gap-3 py-1">
      {KINDS.map(({ id, label, color }) => (
        <label
          key={id}
          className={cx(
            'relative cursor-pointer rounded-pill outline-offset-2 transition-opacity has-focus-visible:outline-2 has-focus-visible:outline-primary',
            id === value
              ? 'ring-2 ring-foreground/60 ring-offset-2 ring-offset-card'
              : 'opacity-75 hover:opacity-100',
          )}
        >
          <input
            type="radio"
            name="kind"
            className="sr-only"
            checked={id === value}
            onChange={() => onChange(id)}
          />
          <Pill color={color} className="block">
            {label}
          </Pill>
        </label>
      ))}
    </div>
  )
}

/**
 * Tells in words what the transaction did: first the account balance, then either the meter of the
 * category or the reason why no limit applies.
 */
function TransactionEffect({
  transaction,
  settings,
  balance,
  limitLeft,
  monthSpend,
}: TransactionDetailPanelProps) {
  const { categories, currency, highlightOverLimit } = settings
  const { categoryId } = transaction
  const { label, limit } = categoryMeta(categories, categoryId)
  const money = (amount: Minor) => formatMoney(amount, currency)
  // A limit of 0 counts as none, as in `LimitMeter`. That component renders nothing for 0, so the
  // caption below would otherwise stand without a meter.
  const counts = Boolean(limit) && !isIncome(transaction)

  // Shown only if `counts` is false. The order matters: income comes first because it is exempt
  // whatever its category. The last case is then left for a transaction that has a category and is
  // not income, so its limit must be missing or 0.
  const why = isIncome(transaction)
    ? 'Income is not counted against a category limit.'
    : categoryId === null
      ? 'Not filed under a category, so it counts against no limit.'
      : `${label} has no monthly limit set.`
  // The meter covers the whole month, but this part stops at the transaction, so the two can
  // differ. With a limit of 10000, 3000 spent up to this transaction and 4000 after it,
  // `limitLeft` is 7000 while the meter says 3000. If `limitLeft` is undefined, the sentence ends
  // after the month.
  const rest =
    limitLeft === undefined
      ? ''
      : ` — after this one, ${money(limitLeft)} ${limitLeft < 0 ? 'over' : 'was left'}`

  return (
    <section className="flex flex-col gap-2 border-t border-border pt-3.5 text-small text-muted-foreground">
      <h3 className="text-label">What this did</h3>
      {balance === undefined ? (
        <p>Not in the ledger yet.</p>
      ) : (
        <p>
          Left the account at{' '}
          <span className={cx('font-medium', balance < 0 ? 'text-danger-text' : 'text-foreground')}>
            {formatBalance(balance, currency)}
          </span>
          , counting everything up to and including it.
        </p>
      )}
      {counts ? (
        <>
          <LimitMeter spent={monthSpend} limit={limit} currency={currency} highlight={highlightOverLimit} />
          <p>{`${label} in ${periodLabel('month', monthOf(transaction))}${rest}.`}</p>
        </>
      ) : (
        <p>{why}</p>
      )}
    </section>
  )
}
