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

interface FiguresCardProps<Row> extends Pick<StatsProps, 'block' | 'onOpen'> {
  query: RowsQuery<readonly Row[]>
  figuresOf: (rows: readonly Row[]) => Figures
}

/** If a refetch fails, the old rows still count. */
const FiguresCard = <Row,>({
  query: { data, isError, refetch },
  figuresOf,
  ...props
}: FiguresCardProps<Row>) => (
  <StatCard {...props} figures={data && figuresOf(data)} onRetry={!data && isError ? refetch : undefined} />
)

const TasksStats = ({ pageId, range, ...props }: StatsProps) => (
  <FiguresCard {...props} query={useRows(tasks, pageId)} figuresOf={(rows) => taskFigures(rows, range)} />
)

function HabitsStats({ pageId, range, ...props }: StatsProps) {
  const weekStartsOn = useWeekStartsOn()
  return (
    <FiguresCard
      {...props}
      query={useRows(habits, pageId)}
      figuresOf={(rows) => habitFigures(rows, range, weekStartsOn)}
    />
  )
}

function BudgetStats({ pageId, range, ...props }: StatsProps) {
  const { currency } = useBudgetSettings(pageId).settings
  return (
    <FiguresCard
      {...props}
      query={useRows(transactions, pageId)}
      figuresOf={(rows) => budgetFigures(rows, range, currency)}
    />
  )
}

const BookshelfStats = ({ pageId, range, ...props }: StatsProps) => (
  <FiguresCard {...props} query={useRows(books, pageId)} figuresOf={(rows) => bookFigures(rows, range)} />
)

const FocusStats = ({ pageId, range, ...props }: StatsProps) => (
  <FiguresCard {...props} query={useRows(sessions, pageId)} figuresOf={(rows) => focusFigures(rows, range)} />
)

export const STATS: Readonly<Record<StatBlockId, ComponentType<StatsProps>>> = {
  tasks: TasksStats,
  habits: HabitsStats,
  budget: BudgetStats,
  bookshelf: BookshelfStats,
  focus: FocusStats,
}
