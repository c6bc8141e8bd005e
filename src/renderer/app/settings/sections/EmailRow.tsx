/*
 * Shows the account's e-mail address in a settings row and lets the user ask for another one. The
 * `typed` state decides which of two rows appears: null gives the plain address with a button, a
 * string gives the form. Submitting passes the trimmed text to the mutation. A success closes the
 * form and leaves a hint, while an error keeps it open with a message.
 */
import { Pencil } from 'lucide-react'
import { useRef, useState, type SubmitEvent } from 'react'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { Row } from '@/components/ui/settings/settingsForm'
import { useMe, useRequestEmailChange } from '@/lib/server/account'
import { errorMessage } from '@/lib/server/api'

/** The address changes only after the user has opened the link in an e-mail. */
export function EmailRow() {
  // The hooks all run before the early return below, because React needs the same hooks in the
  // same order on every render, including those before the account has loaded.
  const { data: me } = useMe()
  const { mutate, reset, isPending, error } = useRequestEmailChange()
  // Null means that the form is closed. An empty string keeps it open, so the user can clear the
  // field without losing the form.
  const [typed, setTyped] = useState<string | null>(null)
  // What the last successful request asked for. The hint compares this address in lower case with
  // `me.email`, so it disappears by itself once the account has the new address.
  const [requested, setRequested] = useState<{ address: string; detail?: string | undefined } | null>(null)
  /** A ref, since it must change before the next render: a second e-mail would invalidate the link in the first one. */
  const sending = useRef(false)
  if (!me) return null

  const send = (event: SubmitEvent) => {
    event.preventDefault()
    // This is undefined if the form is closed and empty if only spaces were typed. The next line
    // stops both.
    const address = typed?.trim()
    if (!address || address === me.email || sending.current) return
    sending.current = true
    mutate(address, {
      onSuccess: (response) => {
        // Only an explicit false keeps the form open. A response that is missing, or has no `sent`
        // field, counts as sent.
        if (response?.sent === false) return
        setRequested({ address, detail: response?.detail })
        setTyped(null)
      },
      onSettled: () => (sending.current = false),
    })
  }

  if (typed === null) {
    return (
      <Row
        label="Email"
        hint={
          requested !== null &&
          requested.address.toLowerCase() !== me.email && (
            <span className="wrap-anywhere">
              Check {me.email} for a link to confirm the change to {requested.address}. {requested.detail}
            </span>
          )
        }
      >
        <span className="mr-3 min-w-0 text-small break-words text-muted-foreground">{me.email}</span>
        <Button
          variant="secondary"
          size="sm"
          onClick={() => {
            // The form starts with the current address, and submitting it unchanged does nothing.
            setTyped(me.email)
            setRequested(null)
          }}
        >
          <Pencil />
          Change
        </Button>
      </Row>
    )
  }
  return (
    <Row
      label="Email"
      hint={
        error && (
          <span role="alert" className="text-danger-text">
            {errorMessage(error, 'That address could not be used.')}
          </span>
        )
      }
    >
      {/* The server checks the address, and returns a message if it is not valid. */}
      <form noValidate onSubmit={send} className="flex flex-wrap items-center justify-end gap-2">
        <Input
          type="email"
          autoFocus
          aria-label="New email address"
          placeholder="New email address"
          autoComplete="email"
          aria-invalid={error !== null || undefined}
          value={typed}
          // Most users type another address, and only some correct the old one.
          onFocus={({ target }) => target.select()}
          onChange={(event) => setTyped(event.target.value)}
          className="h-8 w-56 rounded-control text-small max-md:w-full"
        />
        <Button type="submit" size="sm" disabled={isPending}>
          Send link
        </Button>
        <Button
          variant="ghost"
          size="sm"
          onClick={() => {
            // `send` returns early while this is true, so a form that is opened again after a
            // cancel could not submit if it were left set.
            sending.current = false
            setTyped(null)
            // The mutation belongs to this component and outlives the form, so an old error would
            // otherwise show up when the form opens again.
            reset()
          }}
        >
          Cancel
        </Button>
      </form>
    </Row>
  )
}
