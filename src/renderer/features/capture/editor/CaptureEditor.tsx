/*
 * Shows one draft as two text fields, with its save status, a menu of actions and a bar for
 * sending selected text. Typing edits the draft, and `useDraftPart` brings the result back to the
 * fields, so the editor has no copy of the text in its own state. Both ways of sending share
 * `selection`: selected text takes precedence, and only a capture that is sent as a whole gets
 * marked as filed. Starting a new capture can reuse the mounted editor, which then takes the focus
 * and the keys that were pressed early.
 */
import { ArrowLeft, Send, Trash2 } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { LIMITS } from '../../../../shared/limits.ts'
import { PageShell } from '@/components/page/PageShell'
import { WritingField } from '@/components/ui/fields/WritingField'
import { ActionsButton } from '@/components/ui/layers/menu'
import { SendToBar, useSendToItems } from '@/features/links/sendTo'
import { takeKeys } from '@/lib/input/earlyKeys'
import { isComposing, isCovered } from '@/lib/input/keys'
import type { Autosave } from '@/workspace/writing/types'
import { QUICK_CAPTURE } from '@/workspace/pageTypes'
import { useDraftPart } from '@/workspace/writing/useAutosave'
import { useWritingHistory } from '@/workspace/writing/useWritingHistory'
import { DeleteQuestion } from '../DeleteQuestion'
import { markAsFiled } from '../data'
import { isBlankCapture, textOf, type Capture } from '../model'
import { useOnCaptureStart } from '../startCapture'
import { SaveStatus } from './SaveStatus'
import { useOpenInbox } from './useOpenInbox'
import { useSelectedText } from './useSelectedText'

/**
 * The title and the text of a capture, which are saved while the user types. All of it, or a selected part, can be sent
 * to a page.
 */
export function CaptureEditor({ draft: stored }: { draft: Autosave<Capture> }) {
  const openInbox = useOpenInbox()
  const fields = useRef<HTMLDivElement>(null)
  // Finds a field by its place in the document: 0 is the title, 1 the text. Another textarea
  // before them would shift the focus to the wrong field.
  const fieldAt = (index: number) => fields.current?.querySelectorAll('textarea')[index]
  const draft = useWritingHistory(stored, {
    fields: { title: 'value', body: 'value' },
    texts: 'textarea',
  })
  const title = useDraftPart(draft, (capture) => capture?.title ?? '')
  const body = useDraftPart(draft, (capture) => capture?.body ?? '')
  // A draft without a capture counts as blank too, which disables sending.
  const isBlank = useDraftPart(draft, (capture) => !capture || isBlankCapture(capture))
  const filed = useDraftPart(draft, (capture) => capture?.triagedTo)
  const [confirmingDelete, setConfirmingDelete] = useState(false)
  const selection = useSelectedText()

  // Counts how often the user has started a new capture and got this editor: it is used again as long as it is empty.
  const [startCount, setStartCount] = useState(() => (draft.is(null) ? 1 : 0))
  // The text so far is flushed before the new capture begins. If the draft still belongs to no
  // stored capture, the higher count makes the effect below run again, as this editor stays
  // mounted.
  useOnCaptureStart(() => {
    draft.flush()
    if (draft.is(null)) setStartCount(startCount + 1)
  })
  // Puts early keys into the draft: the first line goes to the title, the others to the text. `A`,
  // Enter, `B` gives the title `A` and the text `B`, with the focus in the text. Without such keys
  // the draft is not edited. As an effect event, it reads the current title and text although the
  // effect depends only on the count.
  const begin = useEffectEvent(() => {
    fieldAt(0)?.focus()
    const [line, ...lines] = takeKeys('capture')
    if (line || lines.length > 0) draft.edit({ title: title + line, body: body + lines.join('\n') })
    if (lines.length > 0) fieldAt(1)?.focus()
  })
  // The count is 0 when a stored capture is opened, so its fields don't take the focus.
  useEffect(() => {
    if (startCount > 0) begin()
  }, [startCount])

  const onEscape = useEffectEvent((event: KeyboardEvent) => {
    // Leaves Escape alone if something else has handled it or an input method is composing.
    // Otherwise the first press clears a selection, and the next one opens the inbox.
    if (event.key !== 'Escape' || event.defaultPrevented || isComposing(event) || isCovered()) return
    if (selection.text) selection.clear()
    else openInbox()
  })
  // A layout effect, so that no key is missed after the fields have appeared.
  useLayoutEffect(() => {
    const listener = (event: KeyboardEvent) => onEscape(event)
    addEventListener('keydown', listener)
    return () => removeEventListener('keydown', listener)
  }, [])

  // Both callbacks read the draft when they are called, so text typed a moment ago is sent too.
  const sendTo = useSendToItems(
    () => selection.text || textOf(draft.row() as Capture),
    () => {
      const { id } = draft.row() as Capture
      // Returning `undefined` means that nothing gets marked: a sent selection is only a part of
      // the capture, and a new draft has no stored capture yet.
      return selection.text || draft.is(null) ? undefined : markAsFiled(id)
    },
  )

  return (
    <PageShell width="narrow" heading={title.trim() || 'Untitled capture'} className="flex flex-1 flex-col">
      <header className="group mb-5.5 flex h-8 shrink-0 items-center gap-2 text-small text-muted-foreground">
        <button
          type="button"
          onClick={openInbox}
          className="-ml-2 flex h-8 items-center gap-2 rounded-control px-2 focus-ring transition-colors group-focus-within:text-soft-foreground group-hover:text-soft-foreground group-has-data-[state=open]:text-soft-foreground hover:bg-fill-2"
        >
          <ArrowLeft className="size-3.75" />
          {QUICK_CAPTURE.label}
        </button>
        <span className="ml-auto">
          <SaveStatus draft={draft} />
        </span>
        <ActionsButton
          label="Capture actions"
          align="end"
          className="-mr-2 size-8 rounded-control"
          items={[
            { id: 'send', label: 'Send this capture to', icon: Send, items: sendTo, disabled: isBlank },
            {
              id: 'delete',
              label: 'Delete',
              icon: Trash2,
              danger: true,
              separatorBefore: true,
              // Only opens the question. The capture is removed once the user confirms.
              onSelect: () => setConfirmingDelete(true),
            },
          ]}
        />
      </header>
      <div ref={fields} onSelect={selection.read} className="flex flex-1 flex-col">
        <WritingField
          text={title}
          // Pasted text may have several lines.
          onText={(text) => draft.edit({ title: text.replace(/\s*\n\s*/g, ' ') })}
          data-limit={LIMITS.line}
          placeholder="Title, if it wants one"
          aria-label="Title"
          onKeyDown={(event) => {
            // Enter goes to the text instead of adding a line, and Shift+Enter does nothing.
            // Pasted line breaks are replaced above, so `Milk`, a line break and `eggs` become
            // `Milk eggs`. While an input method is composing, Enter belongs to it.
            if (event.key !== 'Enter' || isComposing(event)) return
            event.preventDefault()
            if (!event.shiftKey) fieldAt(1)?.focus()
          }}
          className="mb-3 w-full shrink-0 font-display text-page"
        />
        <WritingField
          text={body}
          onText={(text) => draft.edit({ body: text })}
          data-limit={LIMITS.text}
          placeholder="What's on your mind? Don't worry about where it goes — you can send any part of this to a page later."
          aria-label="Text"
          className="min-h-[55dvh] w-full shrink-0 grow text-[16px]/[26px]"
        />
      </div>
      {selection.text && (
        <SendToBar text={selection.text} onSent={selection.clear} onDismiss={selection.clear} />
      )}
      <DeleteQuestion
        open={confirmingDelete}
        filed={filed}
        onOpenChange={setConfirmingDelete}
        onConfirm={() => {
          // Removes the capture through its draft while the editor is still mounted, and leaves
          // the page after that.
          draft.remove()
          openInbox()
        }}
      />
    </PageShell>
  )
}
