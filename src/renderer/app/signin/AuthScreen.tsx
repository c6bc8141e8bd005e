/*
 * Shows the window in which a user starts, repeats or cancels a sign-in through the browser. It
 * keeps no state of its own: `useAuth` supplies all of it, the buttons call back into that hook,
 * and its next values decide what appears. Before a sign-in there is one button to start it.
 * During the wait, the text says that the browser was opened or, if there is an `address`, offers
 * that address for copying. The error and the code form lie outside this switch, so both can
 * appear in either state.
 */
import { CircleAlert } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import { WindowCard } from '@/components/ui/window/WindowCard'
import mark from '@/assets/mark.svg'
import { useAuth } from '@/lib/server/auth'
import { CodeForm } from './CodeForm'
import { CopyField } from './CopyField'

/** The screen for signed-out users. The sign-in itself happens in the browser. */
export function AuthScreen() {
  // `address` is looked at only while `waiting` is true, and then means that the user has to open
  // the page by hand. `error` is independent of both. The promises of the two actions are not
  // awaited, so this screen learns their outcome only through these values.
  const { waiting, address, error, signIn, cancelSignIn } = useAuth()
  return (
    <WindowCard>
      <img src={mark} alt="" className="mx-auto size-13" />
      <h1 className="mt-4 font-display text-[28px]/8.5 font-[640] tracking-[-0.014em]">Nuvra</h1>
      {/* The same height in both states, or the card would move under the pointer. */}
      <div className="min-h-33">
        {waiting ? (
          <>
            <p className="mt-1.5 text-body text-balance text-soft-foreground" role="status">
              {address
                ? 'The sign-in page didn’t open. Copy its address into a browser on this computer, and sign in there.'
                : "We've opened your browser — finish signing in there, and this window will catch up on its own."}
            </p>
            {address && <CopyField text={address} />}
            <div className="mt-5.5 flex gap-2">
              <Button size="lg" variant="secondary" className="flex-1" onClick={() => void signIn()}>
                Open it again
              </Button>
              <Button size="lg" variant="secondary" className="flex-1" onClick={() => void cancelSignIn()}>
                Cancel
              </Button>
            </div>
          </>
        ) : (
          <>
            <p className="mt-1.5 text-body text-soft-foreground">
              Sign in to sync your spaces across machines.
            </p>
            <Button size="lg" className="mt-5.5 w-full" onClick={() => void signIn()}>
              Sign in
            </Button>
            <p className="mx-auto mt-3 max-w-56 text-label text-balance text-muted-foreground">
              This opens your browser. Nuvra never asks for your password.
            </p>
          </>
        )}
      </div>
      {error && (
        <p role="alert" className="mt-4 text-small text-balance text-danger-text select-text">
          <CircleAlert className="mr-1.5 inline size-3.5 align-[-2px]" />
          {error}
        </p>
      )}
      <hr className="mt-6 border-border" />
      <CodeForm />
    </WindowCard>
  )
}
