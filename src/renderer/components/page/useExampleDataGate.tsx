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
import { isTypedIn } from '@/lib/input/isTypedIn'
import { isWritingTyped } from '@/lib/input/writeTyped'
import { isClosing } from '@/lib/saveOnClose'
import { pageSettingsKey, readStoredSettings, writeStoredSettings } from '@/lib/settings/pageSettings'

interface ExampleDataAnswer {
  answered: boolean
}

const load = (stored: unknown): ExampleDataAnswer => ({ answered: false, ...(stored as object | null) })

interface GateOptions {
  /** Run the action even if the user clears the example rows. The page is empty then. */
  keepOnClear?: boolean | undefined
  /** Run the action even if the user closes the question without an answer. */
  keepOnClose?: boolean | undefined
}

export interface ExampleDataGate {
  /**
   * Runs an action that changes the page. If the page has only example rows, the user is first asked whether to keep
   * them.
   *
   * Typed text is saved at once, and the question follows when the user has stopped typing: the next keys would answer
   * it, or be lost. `typed` is what the user typed while the question was open, for the title of a new row.
   */
  gate: (action: (typed: string) => void, options: GateOptions) => void
  dialog: ReactNode
}

interface ExampleDataGateOptions {
  pageId: string
  /** The page has rows, and all of them are examples. */
  isSample: boolean
  /** Deletes all rows of the page. */
  onClear: () => void
  /** What one row is called. */
  noun?: string | undefined
}

/** In ms. A user who has typed nothing for this long has stopped typing, and notices the question. */
const TYPING_PAUSE = 1000

/** Opens the question after a change that has been made already. */
const NO_ACTION = { action: () => undefined }

export function useExampleDataGate({
  pageId,
  isSample,
  onClear,
  noun = 'row',
}: ExampleDataGateOptions): ExampleDataGate {
  const key = pageSettingsKey('example-data', pageId)
  const [pendingAction, setPendingAction] = useState<
    (GateOptions & { action: (typed: string) => void }) | null
  >(null)
  const keepButton = useRef<HTMLButtonElement>(null)
  // A text may be saved because its field unmounts or the window closes. Then the question can no longer be shown.
  const isShown = useRef(false)
  useLayoutEffect(() => {
    isShown.current = true
    return () => void (isShown.current = false)
  }, [])

  const isUnanswered = () => isSample && !readStoredSettings(key, load).answered

  /** Whether a layer covered the page when the change was made, as detail panels do on a phone. */
  const wasCovered = useRef(false)
  const ask = () => {
    // Don't open the question over a menu or dialog that was opened since the change.
    const mustAsk = isUnanswered() && isShown.current && (wasCovered.current || !isCovered())
    if (mustAsk) setPendingAction((now) => now ?? NO_ACTION)
  }

  /**
   * The element in which the user may go on typing after a change. The question opens when it loses the focus, or after
   * a while if nothing is typed in it.
   */
  const [field, setField] = useState<Element | null>(null)

  /**
   * Waits for the click that ended the typing. If the user has gone on to another field, the question waits for that
   * one, too.
   */
  const askAfterwards = () =>
    setTimeout(() => {
      const next = document.activeElement
      if (takesText(next) || focusedByKey(next)) setField(next)
      else ask()
    })
  const askAfterBlur = useEffectEvent(() => {
    // If the field is still the active element, only the window has lost the focus.
    if (document.activeElement === field) return
    setField(null)
    askAfterwards()
  })
  const askAfterPause = useEffectEvent(() => {
    if (isTypedIn(field)) return
    setField(null)
    ask()
  })
  useEffect(() => {
    if (!field) return
    const leave = () => afterPress(askAfterBlur)
    leave()
    field.addEventListener('focusout', leave)
    const timer = setTimeout(askAfterPause, TYPING_PAUSE)
    return () => {
      field.removeEventListener('focusout', leave)
      clearTimeout(timer)
    }
  }, [field])

  const answer = () => {
    writeStoredSettings(key, { answered: true } satisfies ExampleDataAnswer)
    setPendingAction(null)
  }
  const keep = () => {
    answer()
    pendingAction?.action(typed.current)
  }
  const clear = () => {
    answer()
    onClear()
    if (pendingAction?.keepOnClear) pendingAction.action(typed.current)
  }

  /**
   * When the last letter was typed. The question may open while the user is typing a name: the next space must not
   * press its button.
   */
  const lastLetter = useRef(-TYPING_PAUSE)
  /** What was typed while the question was open, for the title of the new row. */
  const typed = useRef('')
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, timeStamp } = event
    const isLetter = key.length === 1 && key !== ' '
    const isWriting = timeStamp - lastLetter.current < TYPING_PAUSE
    if (isLetter) lastLetter.current = timeStamp
    else if (key !== 'Escape' && isWriting) event.preventDefault()

    const text = key === 'Enter' ? '\n' : key
    if (key === 'Backspace') typed.current = typed.current.slice(0, -1)
    else if (text.length === 1 && (isLetter || isWriting) && !isCommand(event.nativeEvent))
      typed.current += text
  }

  const close = () => {
    setPendingAction(null)
    if (pendingAction?.keepOnClose) pendingAction.action('')
  }

  return {
    gate: (action, options) => {
      const mustAsk = isShown.current && !isClosing() && isUnanswered()
      if (mustAsk && !isWritingTyped()) {
        typed.current = ''
        setPendingAction({ ...options, action })
        return
      }
      wasCovered.current = isCovered()
      action('')
      if (!mustAsk) return
      if (takesText(document.activeElement)) setField(document.activeElement)
      else askAfterwards()
    },
    dialog: pendingAction && (
      <Dialog open onOpenChange={close}>
        <DialogContent
          className="md:max-w-md"
          onKeyDown={onKeyDown}
          // Focus "Keep them": a second Enter may follow at once, and must not clear anything.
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
