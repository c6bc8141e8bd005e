export type FocusMode = 'timer' | 'stopwatch'

/** The shape of a session; a plan without a mode is a timer. */
export interface FocusPlan {
  focusMinutes: number
  /** 0 means no breaks. */
  breakMinutes: number
  cycles: number
  mode?: FocusMode | undefined
}

/** A break taken during a stopwatch session; both values in milliseconds of running time. */
export interface FocusBreak {
  at: number
  ms: number
}

export interface FocusSession {
  id: string
  title: string
  taskId: string | null
  /** The page that holds the task. */
  taskPageId: string | null
  plan: FocusPlan
  /** Only the running session has these two; they are not stored with the finished one. */
  breaks: FocusBreak[]
  pausedAt: string | null
  startedAt: string
  pausedMs: number
  endedAt: string | null
  focusMinutesLogged: number
  breakMinutesLogged: number
  completed: boolean
  createdAt?: string | undefined
  isSample?: boolean | undefined
}
