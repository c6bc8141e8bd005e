import type { ComponentType } from 'react'
import type { RowsQuery } from '@/components/page/states'
import { books } from '@/features/bookshelf/data'
import { transactions } from '@/features/budget/data'
import { useBudgetSettings } from '@/features/budget/settings'
import { sessions } from '@/features/focus/data'
import { habits } from '@/features/habits/data'
import { tasks } from '@/features/tasks/data'
import { useWeekStartsOn } from '@/lib/settings/AppSettingsProvider'
import { useRows } from '@/workspace/records/hooks'
import type { StatBlockId } from '../kinds'
import type { ResolvedStatBlock } from '../sources'
import { bookFigures, budgetFigures, focusFigures, habitFigures, taskFigures, type Figures } from './figures'
import type { Range } from './period'
import { StatCard } from './StatCard'

interface StatsProps {
  block: ResolvedStatBlock
  pageId: string
  range: Range
  onOpen: () => void
}

interface ReadProps<Row> extends Pick<StatsProps, 'block' | 'onOpen'> {
  query: RowsQuery<readonly Row[]>
  read: (rows: readonly Row[]) => Figures
}

/** If a refetch fails, the old rows still count. */
const Read = <Row,>({ query: { data, isError, refetch }, read, ...props }: ReadProps<Row>) => (
  <StatCard {...props} figures={data && read(data)} onRetry={!data && isError ? refetch : undefined} />
)

const TasksStats = ({ pageId, range, ...props }: StatsProps) => (
  <Read {...props} query={useRows(tasks, pageId)} read={(rows) => taskFigures(rows, range)} />
)

function HabitsStats({ pageId, range, ...props }: StatsProps) {
  const weekStartsOn = useWeekStartsOn()
  return (
    <Read
      {...props}
      query={useRows(habits, pageId)}
      read={(rows) => habitFigures(rows, range, weekStartsOn)}
    />
  )
}

function BudgetStats({ pageId, range, ...props }: StatsProps) {
  const { currency } = useBudgetSettings(pageId).settings
  return (
    <Read
      {...props}
      query={useRows(transactions, pageId)}
      read={(rows) => budgetFigures(rows, range, currency)}
    />
  )
}

const BookshelfStats = ({ pageId, range, ...props }: StatsProps) => (
  <Read {...props} query={useRows(books, pageId)} read={(rows) => bookFigures(rows, range)} />
)

const FocusStats = ({ pageId, range, ...props }: StatsProps) => (
  <Read {...props} query={useRows(sessions, pageId)} read={(rows) => focusFigures(rows, range)} />
)

export const STATS: Readonly<Record<StatBlockId, ComponentType<StatsProps>>> = {
  tasks: TasksStats,
  habits: HabitsStats,
  budget: BudgetStats,
  bookshelf: BookshelfStats,
  focus: FocusStats,
}
