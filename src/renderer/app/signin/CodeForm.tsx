/*
 * Takes the code from the browser and hands it to `submitCode`, one attempt at a time, emptying
 * the field after each.
 */
import { useState, type SubmitEvent } from 'react'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { useAuth } from '@/lib/server/auth'

/** For users whose browser could not return to the app after the sign-in. The browser shows a code instead. */
export function CodeForm() {
  const { submitCode } = useAuth()
  const [code, setCode] = useState('')
  const [busy, setBusy] = useState(false)
  // Spaces alone count as blank, which disables the button and makes `submit` return early.
  const blank = code.trim() === ''

  const submit = async (event: SubmitEvent) => {
    event.preventDefault()
    if (blank || busy) return
    setBusy(true)
    // A rejection becomes false so that the lines below still run; otherwise the button would stay
    // disabled at "Checking…". The field shows capitals only through its styling, so a typed
    // "abcd1234" is still in lower case here and is sent as "ABCD1234".
    await submitCode(code.toUpperCase()).catch(() => false)
    setBusy(false)
    setCode('')
  }

  return (
    <form className="mt-5.5" onSubmit={(event) => void submit(event)}>
      <label
        htmlFor="sign-in-code"
        className="mx-auto block max-w-56 text-small text-balance text-soft-foreground"
      >
        Nothing happened? Paste the code from the browser instead.
      </label>
      <div className="mt-3 flex gap-2">
        <Input
          id="sign-in-code"
          value={code}
          onChange={(event) => setCode(event.target.value)}
          placeholder="ABCD1234"
          autoComplete="one-time-code"
          spellCheck={false}
          className="flex-1 font-mono tracking-[0.14em] uppercase select-text"
        />
        <Button type="submit" variant="secondary" disabled={busy || blank}>
          {busy ? 'Checking…' : 'Continue'}
        </Button>
      </div>
    </form>
  )
}
