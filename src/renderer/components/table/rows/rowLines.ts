import type { ReactNode } from 'react'

/** One line under a row that belongs to it, such as a subtask. */
export interface RowLine {
  id: string
  title: string
  done: boolean
}

/** The lines that a row shows when it is unfolded. */
export interface RowLines<Row extends object, Line extends RowLine = RowLine> {
  /** What one is called: "subtask". */
  noun: string
  /** In px. */
  height: number
  read: (row: Row) => readonly Line[]
  write: (lines: Line[], row: Row) => Partial<Row>
  make: (title: string) => Line
  /** Whether a click on a title edits it. */
  renamed?: boolean | undefined
  /** Before and behind the title. */
  before?: ((line: Line, row: Row) => ReactNode) | undefined
  after?: ((line: Line, row: Row) => ReactNode) | undefined
}
