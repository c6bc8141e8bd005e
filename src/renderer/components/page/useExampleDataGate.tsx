import { Sparkles } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import type { KeyboardEvent, ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import { focusedByKey } from '@/lib/input/focusedByKey'
import { isCommand, isCovered, takesText } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { isTypedIn } from '@/lib/input/typedIn'
import { isTyped } from '@/lib/input/writeTyped'
import { isClosing } from '@/lib/leaving'
import { pageSettingsKey, readStoredSettings, writeStoredSettings } from '@/lib/settings/pageSettings'

interface ExampleDataAnswer {
  answered: boolean
}

const load = (stored: unknown): ExampleDataAnswer => ({ answered: false, ...(stored as object | null) })

interface GateOptions {
  /** Runs the action on the emptied page as well. */
  keepOnClear?: boolean | undefined
  /** Runs the action also when the question is closed without an answer. */
  keepOnClose?: boolean | undefined
}

export interface ExampleDataGate {
  /**
   * Runs a change, or holds it while the user is asked what is to become of the example rows. What was typed is not
   * held, and nobody is asked while typing: the next keys would answer, or be lost. An action that makes something new
   * gets what was typed for it while the question was open.
   */
  gate: (action: (typed: string) => void, options: GateOptions) => void
  dialog: ReactNode
}

interface ExampleDataGateOptions {
  pageId: string
  /** The page has rows, and all of them are examples. */
  isSample: boolean
  /** The page's own edit that removes all its rows. */
  onClear: () => void
  /** What one row is called. */
  noun?: string | undefined
}

/** After so many ms without a letter, whoever was typing has seen the question. */
const UNSEEN = 1000

/** For a question about a change that is made already. */
const NOTHING = { action: () => undefined }

export function useExampleDataGate({
  pageId,
  isSample,
  onClear,
  noun = 'row',
}: ExampleDataGateOptions): ExampleDataGate {
  const key = pageSettingsKey('example-data', pageId)
  const [held, setHeld] = useState<(GateOptions & { action: (typed: string) => void }) | null>(null)
  const keepButton = useRef<HTMLButtonElement>(null)
  // A text may be saved because its field unmounts or the window closes. Then the question can no longer be shown.
  const isShown = useRef(false)
  useLayoutEffect(() => {
    isShown.current = true
    return () => void (isShown.current = false)
  }, [])

  const isOpen = () => isSample && !readStoredSettings(key, load).answered

  /** Whether something lay over the page as the change was made, as the panels of a phone do. */
  const wasCovered = useRef(false)
  const ask = () => {
    // A menu that was opened since is not covered by the question.
    const asks = isOpen() && isShown.current && (wasCovered.current || !isCovered())
    if (asks) setHeld((now) => now ?? NOTHING)
  }

  /** Where somebody is at work with the keyboard who is to be asked after that. */
  const [field, setField] = useState<Element | null>(null)

  /** A click that ends the typing is heard first, and whoever goes on to the next field is asked after that, or at rest. */
  const askAfterwards = () =>
    setTimeout(() => {
      const next = document.activeElement
      if (takesText(next) || focusedByKey(next)) setField(next)
      else ask()
    })
  const askOnceLeft = useEffectEvent(() => {
    // Another window may have the keyboard for a while.
    if (document.activeElement === field) return
    setField(null)
    askAfterwards()
  })
  const askAtRest = useEffectEvent(() => {
    if (isTypedIn(field)) return
    setField(null)
    ask()
  })
  useEffect(() => {
    if (!field) return
    const leave = () => afterPress(askOnceLeft)
    leave()
    field.addEventListener('focusout', leave)
    const rest = setTimeout(askAtRest, UNSEEN)
    return () => {
      field.removeEventListener('focusout', leave)
      clearTimeout(rest)
    }
  }, [field])

  const answer = () => {
    // Read again by every edit that follows, the clearing among them.
    writeStoredSettings(key, { answered: true } satisfies ExampleDataAnswer)
    setHeld(null)
  }
  const keep = () => {
    answer()
    held?.action(typed.current)
  }
  const clear = () => {
    answer()
    onClear()
    if (held?.keepOnClear) held.action(typed.current)
  }

  /** The question may come in the middle of a name, whose next blank is no answer. */
  const lastLetter = useRef(-UNSEEN)
  /** What goes into the new row that was asked for. */
  const typed = useRef('')
  const press = (event: KeyboardEvent) => {
    const { key, timeStamp } = event
    const isLetter = key.length === 1 && key !== ' '
    const isWriting = timeStamp - lastLetter.current < UNSEEN
    if (isLetter) lastLetter.current = timeStamp
    else if (key !== 'Escape' && isWriting) event.preventDefault()

    const text = key === 'Enter' ? '\n' : key
    if (key === 'Backspace') typed.current = typed.current.slice(0, -1)
    else if (text.length === 1 && (isLetter || isWriting) && !isCommand(event.nativeEvent))
      typed.current += text
  }

  const close = () => {
    setHeld(null)
    if (held?.keepOnClose) held.action('')
  }

  return {
    gate: (action, options) => {
      const asks = isShown.current && !isClosing() && isOpen()
      if (asks && !isTyped()) {
        typed.current = ''
        setHeld({ ...options, action })
        return
      }
      wasCovered.current = isCovered()
      action('')
      if (!asks) return
      if (takesText(document.activeElement)) setField(document.activeElement)
      else askAfterwards()
    },
    dialog: held && (
      <Dialog open onOpenChange={close}>
        <DialogContent
          className="md:max-w-md"
          onKeyDown={press}
          // The question may come with a second Enter on its way, which must not clear anything.
          onOpenAutoFocus={(event) => {
            event.preventDefault()
            keepButton.current?.focus()
          }}
        >
          <DialogHeader>
            <DialogTitle className="flex items-center gap-2.5 pr-6">
              <Sparkles className="size-5 shrink-0 text-primary-strong" />
              {`These are example ${noun}s`}
            </DialogTitle>
            <DialogDescription>
              This page came filled in, to show what it can do. Keep them and add yours alongside, or clear
              them and start with an empty page — you can refill or clear it later from the page menu.
            </DialogDescription>
          </DialogHeader>
          <DialogFooter>
            <Button variant="secondary" onClick={clear}>
              Clear and start fresh
            </Button>
            <Button ref={keepButton} onClick={keep}>
              Keep them
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    ),
  }
}
