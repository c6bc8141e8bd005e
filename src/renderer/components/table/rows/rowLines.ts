import type { ReactNode } from 'react'

/** One line below a row, such as a subtask. */
export interface RowLine {
  id: string
  title: string
  done: boolean
}

/** The lines that are shown below an unfolded row. */
export interface RowLines<Row extends object, Line extends RowLine = RowLine> {
  /** What a line is called, such as "subtask". */
  noun: string
  /** The height of a line, in px. */
  height: number
  read: (row: Row) => readonly Line[]
  write: (lines: Line[], row: Row) => Partial<Row>
  createLine: (title: string) => Line
  /** Whether a click on a title edits it. */
  canRename?: boolean | undefined
  /** Shown before and after the title. */
  before?: ((line: Line, row: Row) => ReactNode) | undefined
  after?: ((line: Line, row: Row) => ReactNode) | undefined
}
