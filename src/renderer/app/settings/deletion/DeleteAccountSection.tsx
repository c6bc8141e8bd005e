/*
 * Leads through the deletion of an account and holds all state of the way there, so that the
 * dialogs only display it and report changes. Submitting the phrase opens the warning, continuing
 * opens the survey, and its last step calls `remove`, which sends the proof and the answers
 * together. Success and cancelling both end in `reset`, while a failure keeps what was entered.
 */
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import type { DeletionRequest } from '@/lib/server/account'
import { ApiError, errorMessage } from '@/lib/server/api'
import { SurveyDialog, type Step } from './SurveyDialog'
import { toRequestFields, NO_ANSWERS } from './survey'
import { WarningDialog } from './WarningDialog'

/**
 * Has to be in lower case, since the typed phrase is converted to lower case before the
 * comparison.
 */
const DELETE_PHRASE = 'delete my account'
const FAILED = 'That didn’t go through, and nothing was deleted. Please try again.'

interface DeleteAccountSectionProps {
  signedIn: boolean
  /**
   * Decides what proves the request: the password, or the typed phrase for an account without one.
   */
  hasPassword: boolean
  /** Rejects if the account was not deleted. */
  onDelete: (body: DeletionRequest) => Promise<void>
}

/**
 * To delete the account, the user has to type a phrase, confirm a warning, answer or skip three questions, and confirm
 * once more.
 */
export function DeleteAccountSection({ signedIn, hasPassword, onDelete }: DeleteAccountSectionProps) {
  const [phrase, setPhrase] = useState('')
  const [password, setPassword] = useState('')
  // A single value for both dialogs, so they can't be open at the same time.
  const [open, setOpen] = useState<'warning' | 'survey' | null>(null)
  /** Stays the same while the dialog fades out. */
  const [step, setStep] = useState<Step>('reasons')
  const [answers, setAnswers] = useState(NO_ANSWERS)
  const [error, setError] = useState<string | null>(null)
  const [busy, setBusy] = useState(false)
  // Spaces around the phrase and capitals don't matter: “ Delete My Account ” enables the button
  // too.
  const armed = signedIn && phrase.trim().toLowerCase() === DELETE_PHRASE

  // Leaves `step` alone, because the survey would otherwise jump to its first questions while it
  // fades out.
  const reset = () => {
    setOpen(null)
    setPhrase('')
    setPassword('')
    setAnswers(NO_ANSWERS)
    setError(null)
  }

  const remove = async () => {
    if (busy) return
    setBusy(true)
    setError(null)
    try {
      await onDelete({
        ...(hasPassword ? { password } : { confirm: phrase.trim() }),
        ...toRequestFields(answers),
      })
      reset()
    } catch (failure) {
      // The password field is in the warning, so a wrong password leads back there. After other
      // errors the survey stays open, and the user can try again from it.
      if (isWrongPassword(failure)) setOpen('warning')
      setError(errorMessage(failure, FAILED))
    }
    // Reached after success and failure alike, since the error was caught above.
    setBusy(false)
  }

  return (
    <Section title="Delete account" description="Permanently deletes your account and all its data.">
      <Row label={`Type “${DELETE_PHRASE}” to enable`} hint="This can’t be undone.">
        <form
          className="flex items-center gap-2"
          onSubmit={(event) => {
            // Keeps the browser from loading the page anew. Enter in the field can't submit while
            // the button is disabled, so the phrase is right at this point.
            event.preventDefault()
            setOpen('warning')
          }}
        >
          <Input
            aria-label={`Type “${DELETE_PHRASE}” to enable`}
            placeholder={DELETE_PHRASE}
            disabled={!signedIn}
            autoComplete="off"
            autoCapitalize="none"
            value={phrase}
            onChange={(event) => setPhrase(event.target.value)}
            className="h-8 w-48 rounded-control text-small"
          />
          <Button type="submit" variant="danger" size="sm" disabled={!armed}>
            Delete
          </Button>
        </form>
      </Row>
      {!signedIn && (
        <p className="pt-2 text-small text-muted-foreground">
          There is no account to delete. Use <strong className="font-medium">Data & safety</strong> to clear
          this device.
        </p>
      )}
      <WarningDialog
        open={open === 'warning'}
        hasPassword={hasPassword}
        password={password}
        onPassword={setPassword}
        error={error}
        onCancel={reset}
        onContinue={() => {
          // Both dialogs show the same error, so one about the password must not follow the user
          // into the survey.
          setError(null)
          // The survey starts at its first step again, but answers from before a wrong password
          // are kept.
          setStep('reasons')
          setOpen('survey')
        }}
      />
      <SurveyDialog
        open={open === 'survey'}
        step={step}
        onStep={setStep}
        answers={answers}
        onAnswers={(change) => setAnswers((now) => ({ ...now, ...change }))}
        error={error}
        busy={busy}
        onCancel={reset}
        onDelete={() => void remove()}
      />
    </Section>
  )
}

/**
 * The server names the refused fields as keys of the body. The checks before `in` are needed
 * because it throws on null and on plain text.
 */
const isWrongPassword = (error: unknown) =>
  error instanceof ApiError &&
  typeof error.body === 'object' &&
  error.body !== null &&
  'password' in error.body
