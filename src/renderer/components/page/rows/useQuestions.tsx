import { useState, type ReactNode } from 'react'
import { ConfirmDialog } from '@/components/ui/layers/ConfirmDialog'
import { Toast } from '../Toast'

interface Question {
  title: string
  description?: string | undefined
  confirmLabel: string
  onConfirm: () => void
}

export interface Questions {
  /** Asks before something is taken away. */
  ask: (question: Question) => void
  /** Says what went wrong. */
  explain: (title: string, description: string) => void
  /** Says that something is done. */
  toast: (message: string) => void
  /** Says in passing that something could not be done. */
  warn: (message: string) => void
  dialogs: ReactNode
}

/** Heads the question before a row is deleted. */
export const deleteTitle = (title = '', noun: string) =>
  title.trim() ? `Delete “${title.trim()}”?` : `Delete this ${noun}?`

/** The one question or message that a page shows at a time, and its toast. */
export function useQuestions(): Questions {
  const [shown, setShown] = useState<Partial<Question> | null>(null)
  const [note, setNote] = useState<{ message: string; failed: boolean } | null>(null)
  const [serial, setSerial] = useState(0)
  const say = (message: string, failed: boolean) => {
    setNote({ message, failed })
    // The same words again are a new message.
    setSerial((now) => now + 1)
  }
  return {
    ask: setShown,
    explain: (title, description) => setShown({ title, description }),
    toast: (message) => say(message, false),
    warn: (message) => say(message, true),
    dialogs: (
      <>
        <ConfirmDialog
          open={shown !== null}
          onOpenChange={() => setShown(null)}
          title={shown?.title ?? ''}
          description={shown?.description}
          confirmLabel={shown?.confirmLabel ?? 'OK'}
          destructive={shown?.onConfirm !== undefined}
          failed={shown !== null && !shown.onConfirm}
          onConfirm={() => shown?.onConfirm?.()}
        />
        <Toast key={serial} message={note?.message} failed={note?.failed} onDismiss={() => setNote(null)} />
      </>
    ),
  }
}
