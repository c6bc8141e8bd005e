/*
 * Describes the columns of the transaction table as data: how a cell is drawn, how wide it is, and
 * how an edit is read and written. A write function doesn't change the transaction; it returns a
 * patch with the changed fields, and an empty patch means that the input is rejected and the old
 * value stays. The balance and limit columns have no edit entry, as their cells look up derived
 * figures by id. For columns that the user adds, propertyTypes builds a list that includes a money
 * type bound to the given currency.
 */
import { Empty } from '@/components/table/cells/cells'
import { RowName } from '@/components/table/cells/RowName'
import { PROPERTY_TYPES, type PropertyType } from '@/components/table/columns/properties'
import { NOTE_COLUMN } from '@/components/table/columns/commonColumns'
import type { RowColumn } from '@/components/table/columns/rowColumn'
import { ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { asDateOnly, formatDayDate } from '@/lib/dates'
import { amountText, formatMoney, parseAmount, sanitiseAmount, type Currency, type Minor } from '@/lib/money'
import { isIncome, KINDS, kindMeta, type Transaction } from '../model'
import { categoryMeta, type BudgetSettings } from '../settings'
import { BalanceAfter, LimitAfter } from './afterCells'

/** What the cells and the menu of a transaction need besides the transaction. */
export interface TransactionContext {
  settings: BudgetSettings
}

export const TRANSACTION_COLUMNS: readonly RowColumn<Transaction, TransactionContext>[] = [
  {
    id: 'kind',
    label: 'Transaction',
    width: '7.5rem',
    min: 7.5,
    fixed: true,
    phone: 3,
    sort: 'kind',
    // On a phone the pill appears for income alone, so a row without one is an expense.
    hideOnPhone: (transaction) => !isIncome(transaction),
    cell: ({ kind }) => <Pill color={kindMeta(kind).color}>{kindMeta(kind).label}</Pill>,
    edit: {
      choice: {
        options: KINDS,
        read: ({ kind }) => kindMeta(kind).id,
        // The id passes through kindMeta again, so the patch holds the id of the entry found there
        // and not the raw choice.
        write: (id) => ({ kind: kindMeta(id).id }),
      },
    },
  },
  {
    id: 'name',
    label: 'Name',
    width: 'minmax(14rem, 2fr)',
    min: 14,
    sort: 'name',
    cell: ({ name }) => <RowName name={name} />,
    edit: {
      text: {
        read: ({ name }) => name,
        write: (text) => ({ name: text.trim() }),
        placeholder: 'What was it?',
      },
    },
  },
  {
    id: 'date',
    label: 'Date',
    width: '9rem',
    min: 9,
    phone: 2,
    sort: 'date',
    cell: ({ date }) => <span className="truncate tabular-nums">{formatDayDate(date)}</span>,
    edit: {
      day: {
        read: ({ date }) => date,
        // The date of a transaction can't be cleared.
        write(text) {
          // Text that gives no date leads to an empty patch, so the transaction keeps the date it
          // had.
          const date = asDateOnly(text)
          return date ? { date } : {}
        },
      },
    },
  },
  {
    id: 'amount',
    label: 'Amount',
    width: '8rem',
    min: 8,
    hideable: false,
    phone: 1,
    sort: 'amount',
    // The amount is shown as stored, without a sign added here. Income differs by its colour.
    cell: (transaction, { settings }) => (
      <span className={cx('truncate font-medium tabular-nums', isIncome(transaction) && 'text-success-text')}>
        {formatMoney(transaction.amount, settings.currency)}
      </span>
    ),
    edit: {
      text: {
        read: ({ amount }) => amountText(amount),
        write(text) {
          const amount = parseAmount(text)
          // Only null rejects the input. An amount of 0 is valid and is written, which a test for
          // a falsy value would prevent.
          return amount === null ? {} : { amount }
        },
        sanitise: sanitiseAmount,
        placeholder: '0.00',
        inputMode: 'decimal',
        align: 'tabular',
      },
    },
  },
  {
    id: 'category',
    label: 'Category',
    width: '11rem',
    min: 11,
    phone: 4,
    sort: 'category',
    cell({ categoryId }, { settings }) {
      if (categoryId === null) return <Empty />
      const { color, label } = categoryMeta(settings.categories, categoryId)
      return <Pill color={color}>{label}</Pill>
    },
    edit: {
      // This is a function, unlike the choice of the kind column, because the options come from
      // the settings of the page and can change.
      choice: (_transaction, { settings, openVocabulary }) => ({
        options: settings.categories,
        empty: 'No categories yet. Add some in this page’s settings.',
        read: ({ categoryId }) => categoryId,
        // Choosing the category that is already set clears it: with "food" set, picking "food"
        // writes null, and picking "fun" writes "fun".
        write: (id, { categoryId }) => ({ categoryId: id === categoryId ? null : id }),
        footer: (
          <ManageChoicesLink
            label="Edit categories and limits in page settings"
            onOpenSettings={openVocabulary}
          />
        ),
      }),
    },
  },
  {
    id: 'balance',
    label: 'Balance after',
    width: '9.5rem',
    min: 9.5,
    align: 'tabular',
    phone: false,
    cell: ({ id }) => <BalanceAfter id={id} />,
  },
  {
    id: 'limit',
    label: 'Limit after',
    width: '9rem',
    min: 9,
    align: 'tabular',
    phone: false,
    cell: ({ id }) => <LimitAfter id={id} />,
  },
  NOTE_COLUMN,
]

/**
 * The value of an added column has no known type here. Anything but a number counts as no amount,
 * so it can't reach the formatting functions.
 */
const stored = (value: unknown): Minor | null => (typeof value === 'number' ? value : null)

/** Returns the types of columns that the user can add, including amounts in the page's currency. */
export function propertyTypes(currency: Currency): readonly PropertyType[] {
  // The first built-in type is split off so that money can be placed second in the list.
  const [text, ...others] = PROPERTY_TYPES
  const money: PropertyType = {
    id: 'money',
    label: 'Money',
    min: 8,
    align: 'tabular',
    input: { inputMode: 'decimal', sanitise: sanitiseAmount },
    // A failed parse gives null, which becomes undefined here; 0 is kept, as ?? replaces only null
    // and undefined.
    parse: (typed) => parseAmount(typed) ?? undefined,
    format: (value) => amountText(stored(value)),
    show: (value) => formatMoney(stored(value), currency),
  }
  // If the built-in list were empty, text would be undefined and is left out, so the result has no
  // gaps.
  return [...(text ? [text] : []), money, ...others]
}
