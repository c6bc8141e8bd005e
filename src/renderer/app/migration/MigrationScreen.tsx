/*
 * Offers to copy the workspace stored on this machine to the account, and shows the progress, a
 * failure or the result. The button starts `copy`, which moves the state from ready to running and
 * then to failed or done; after a failure the same button starts it again. The copy runs under a
 * lock shared by all windows and checks inside it whether there is still something to do. `onDone`
 * is called by the button of the last view, or at once if another window did the work.
 */
import { ArrowRight, CircleCheck, TriangleAlert } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { WindowCard } from '@/components/ui/window/WindowCard'
import mark from '@/assets/mark.svg'
import { queryClient } from '@/lib/queryClient'
import { workspace } from '@/workspace/spaces/api'
import { readRecents } from '@/workspace/spaces/recents'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { needsMigration } from './local'
import { migrateLocalWorkspace, type MigrationProgress, type MigrationResult } from './migrate'

/**
 * Each state carries just the data its view needs. `progress` is null from the click until the
 * first report, which includes any wait for the lock.
 */
type State =
  | { name: 'ready' }
  | { name: 'running'; progress: MigrationProgress | null }
  | { name: 'failed'; reason: string }
  | { name: 'done'; result: MigrationResult }

/**
 * Has no label for `done`, because the component returns `Done` before it looks one up.
 */
const LABELS = { ready: 'Copy it over', running: 'Copying…', failed: 'Try again' }

/** Runs the copy in one window at a time. */
function oneAtATime<Result>(run: () => Promise<Result>): Promise<Result> {
  // Browsers offer locks only on secure origins.
  const { locks } = navigator as { locks?: LockManager | null }
  // Waits while another window holds the lock. It is released when the promise of `run` settles,
  // also after an error, so a failed copy does not block the next attempt.
  return locks ? locks.request('nuvra:migration', run) : run()
}

export function MigrationScreen({ onDone }: { onDone: () => void }) {
  const { touchPage } = useSpaces()
  const [state, setState] = useState<State>({ name: 'ready' })

  const copy = async () => {
    // Also removes the message of a failed attempt.
    setState({ name: 'running', progress: null })
    try {
      const result = await oneAtATime(async () =>
        // Another window may have finished the copy already.
        needsMigration()
          ? migrateLocalWorkspace({
              workspace,
              onProgress: (progress) => setState({ name: 'running', progress }),
            })
          : null,
      )
      // Read after the copy, which stores the list again under the new ids. Goes from the end to
      // the start, so that the first page of the list is touched last: for a, b it touches b, then
      // a.
      for (const pageId of readRecents().toReversed()) touchPage(pageId)
      // Marks all cached data as outdated, since it was loaded before the copy. Not awaited, so
      // the result appears without waiting for the requests.
      void queryClient.invalidateQueries()
      // Null means that another window had finished the copy, so there are no numbers to show.
      if (result) setState({ name: 'done', result })
      else onDone()
    } catch (error) {
      // Anything can be thrown, not only an `Error`. Just the last full stop is removed below: "No
      // answer. Try later." becomes "No answer. Try later".
      const reason = error instanceof Error ? error.message : String(error)
      // The reason is shown in the middle of a sentence.
      setState({ name: 'failed', reason: reason.replace(/\.$/, '') })
    }
  }

  if (state.name === 'done') return <Done result={state.result} onDone={onDone} />
  // Disables the button, so that a second click cannot start another copy in this window.
  const running = state.name === 'running'
  return (
    <WindowCard>
      <img src={mark} alt="" className="mx-auto size-13" />
      <Title>Move your workspace to your account</Title>
      <Text>
        Everything you have made so far lives on this computer. Copying it to your account is what lets you
        open it on another one.
      </Text>
      <Text>Nothing on this computer is deleted.</Text>
      {/* Leaves room for the longest text, or the button would move under the pointer. */}
      <div className="mt-3 flex min-h-13.5 flex-col justify-center text-small text-balance">
        {running && state.progress && (
          <p role="status" className="text-muted-foreground">
            <span className="break-words">{state.progress.label}</span>{' '}
            <span className="whitespace-nowrap tabular-nums">
              ({state.progress.done} of {state.progress.total})
            </span>
          </p>
        )}
        {state.name === 'failed' && (
          <p role="alert" className="text-danger-text select-text">
            <TriangleAlert className="mr-1.5 inline size-3.5 align-[-2px]" />
            That did not finish: {state.reason}. Nothing was lost — trying again picks up where it stopped.
          </p>
        )}
      </div>
      <Button size="lg" className="mt-3 w-full" disabled={running} onClick={() => void copy()}>
        {LABELS[state.name]}
        {!running && <ArrowRight />}
      </Button>
    </WindowCard>
  )
}

/**
 * Only 1 takes the singular: "1 page", but "0 pages" and "2 pages".
 */
const count = (number: number, one: string, many: string) => `${number} ${number === 1 ? one : many}`

/**
 * `result.rows` counts the captures as well as the rows of the pages, hence the neutral word
 * "entry".
 */
function Done({ result, onDone }: { result: MigrationResult; onDone: () => void }) {
  const spaces = count(result.spaces, 'space', 'spaces')
  const pages = count(result.pages, 'page', 'pages')
  const rows = count(result.rows, 'entry', 'entries')
  return (
    <WindowCard>
      <CircleCheck className="mx-auto size-9 text-success" />
      <Title>Your workspace is on your account</Title>
      <Text>
        {spaces}, {pages} and {rows} copied. The copy on this computer is still there, untouched.
      </Text>
      <Button size="lg" className="mt-6 w-full" autoFocus onClick={onDone}>
        Open Nuvra
        <ArrowRight />
      </Button>
    </WindowCard>
  )
}

const Title = ({ children }: { children: ReactNode }) => (
  <h1 className="mt-3 font-display text-dialog text-balance">{children}</h1>
)

const Text = ({ children }: { children: ReactNode }) => (
  <p className="mt-3 text-body text-balance text-soft-foreground">{children}</p>
)
