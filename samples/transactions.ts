/*
 * Builds two months of example income and expenses, last month and the current one, from compact
 * tables of day and amount. Days become dates by joining them to the month part of a date, and
 * this month's days are capped at today. Both lists then pass through one mapping that separates
 * income from expenses and converts amounts to minor units.
 */
import { addMonths } from '../src/shared/days.ts'
import { daysAgo, type SampleRow } from './links.ts'

/**
 * Amounts are positive, for expenses too; the category tells the direction. `INCOME` marks income,
 * and null is an expense without a category.
 */
type Entry = [day: number, amount: number, category: string | null, name: string, notes?: string]

const INCOME = 'income'

const LAST_MONTH: readonly Entry[] = [
  [1, 2400, INCOME, 'Salary'],
  [1, 950, 'home', 'Rent'],
  [2, 78, 'transport', 'Travel pass'],
  [4, 68.4, 'food', 'Weekly shop'],
  [6, 21.99, 'subscriptions', 'Films and series'],
  [6, 10.99, 'subscriptions', 'Music'],
  [9, 44, 'going-out', 'Dinner with Priya'],
  [11, 74.15, 'food', 'Weekly shop'],
  [12, 45, 'learning', 'Spanish class'],
  [16, 18.5, 'going-out', 'Cinema'],
  [18, 81.2, 'food', 'Weekly shop'],
  [20, 23.5, 'books-media', 'Two paperbacks'],
  [22, 140, INCOME, 'Sold the old bicycle'],
  [25, 62.05, 'food', 'Weekly shop'],
]

const THIS_MONTH: readonly Entry[] = [
  [1, 2400, INCOME, 'Salary', 'The rise comes with the next one.'],
  [1, 950, 'home', 'Rent'],
  [2, 78, 'transport', 'Travel pass'],
  [3, 71.3, 'food', 'Weekly shop'],
  [6, 21.99, 'subscriptions', 'Films and series'],
  [6, 10.99, 'subscriptions', 'Music'],
  [8, 40, null, 'Cash', 'Flea market, mostly.'],
  [10, 88.9, 'food', 'Weekly shop'],
  [11, 45, 'learning', 'Spanish class'],
  [12, 3.4, 'going-out', 'Coffee'],
  [12, 11.8, 'going-out', 'Lunch in the park'],
  [14, 0.99, 'books-media', 'An e-book on offer'],
  [15, 60, INCOME, 'Maths lessons for Maya'],
  [17, 79.45, 'food', 'Weekly shop'],
  [19, 52, 'going-out', 'Dinner for two', 'My turn to pay.'],
  [20, 89, null, 'Headphones', 'Two years of guarantee; the receipt is in the drawer.'],
  [21, 12, 'transport', 'Train to the coast'],
  [22, 15.6, 'health', 'Prescription'],
  [24, 84.6, 'food', 'Weekly shop'],
  [26, 41.75, 'food', 'Food for the visitors'],
  [27, 45, 'health', 'Dentist'],
]

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** Returns the id of a row of this month. The ids are in the order of the list, except for "b-21". */
const idAt = (index: number) => {
  // With the 21 entries of this month, index 14 gives "b-15", 15 gives "b-21", 16 gives "b-16" and
  // 20 gives "b-20", so the ids are distinct. An entry at index 21 would give "b-21" again.
  if (index < 15) return `b-${index + 1}`
  return index === 15 ? 'b-21' : `b-${index}`
}

export function sampleTransactions(today: string): SampleRow[] {
  // Keeps the year, the month and the trailing hyphen, so a two-digit day completes the date. The
  // days of last month go up to 25, which exists in any month.
  const lastMonth = addMonths(today, -1).slice(0, 8)
  const thisMonth = today.slice(0, 8)
  // On the 10th, entries for days 11 to 27 are dated the 10th as well.
  const dayOfMonth = Number(today.slice(8))
  const rows = [
    ...LAST_MONTH.map((entry, index) => ({
      entry,
      id: `b-p${index + 1}`,
      date: lastMonth + twoDigits(entry[0]),
    })),
    // No row is later than today.
    ...THIS_MONTH.map((entry, index) => ({
      entry,
      id: idAt(index),
      date: thisMonth + twoDigits(Math.min(entry[0], dayOfMonth)),
    })),
  ]
  // `index` runs over both months, so the 35 rows get the creation minutes 00 to 34. More than 60
  // rows would no longer give valid times. Rounding keeps amounts whole: 68.4 becomes 6840.
  return rows.map(({ entry: [, amount, category, name, notes = ''], id, date }, index) => ({
    id,
    kind: category === INCOME ? INCOME : 'expense',
    name,
    date,
    amount_minor: Math.round(amount * 100),
    category: category === INCOME ? null : category,
    notes,
    // The balances of one day follow the order of creation. These rows were created a day earlier, so that rows that
    // the user adds today come after them.
    created_at: daysAgo(date, 1, index),
    is_sample: true,
  }))
}
