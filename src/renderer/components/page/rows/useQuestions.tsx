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
  /** Asks for confirmation, for example before a deletion. */
  ask: (question: Question) => void
  /** Explains a failure in a dialog. */
  explain: (title: string, description: string) => void
  /** Reports a success in a toast. */
  toast: (message: string) => void
  /** Reports a failure in a toast. */
  warn: (message: string) => void
  dialogs: ReactNode
}

/** The title of the question before a row is deleted. */
export const deleteTitle = (title = '', noun: string) =>
  title.trim() ? `Delete “${title.trim()}”?` : `Delete this ${noun}?`

/** The dialog and the toast of a page, which shows one of each at a time. */
export function useQuestions(): Questions {
  const [shown, setShown] = useState<Partial<Question> | null>(null)
  const [note, setNote] = useState<{ message: string; failed: boolean } | null>(null)
  const [serial, setSerial] = useState(0)
  const showToast = (message: string, failed: boolean) => {
    setNote({ message, failed })
    // Restarts the toast, even if the message is the same as before.
    setSerial((now) => now + 1)
  }
  return {
    ask: setShown,
    explain: (title, description) => setShown({ title, description }),
    toast: (message) => showToast(message, false),
    warn: (message) => showToast(message, true),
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
