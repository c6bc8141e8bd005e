/*
 * Lets the user create a page in a space, either empty and of a chosen type or as a copy of an
 * existing page. The outer component controls the dialog and remembers its space, while the form
 * holds the choice, the name and the state of the request. Both columns feed the same choice, and
 * all ways to create a page end in `create`, which calls the provider, reports the page and then
 * closes the dialog. After an error the dialog stays open, and the idempotency key decides whether
 * the next try counts as the same request.
 */
import { LoaderCircle } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { canCopyData, canCopySettings, copyPageContents } from '@/app/copyPage'
import { LIMITS } from '../../../shared/limits.ts'
import { Button } from '@/components/ui/Button'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import { Input } from '@/components/ui/fields/Input'
import { cx } from '@/lib/cx'
import { randomId } from '@/lib/randomId'
import { isComposing } from '@/lib/input/keys'
import { errorMessage } from '@/lib/server/api'
import { pageType } from '@/workspace/pageTypes'
import { isRefusal } from '@/workspace/records/sending/errors'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page, Space } from '@/workspace/types'
import { CopyColumn } from './CopyColumn'
import { TypeGrid } from './TypeGrid'

interface NewPageDialogProps {
  /** The space for the new page. The dialog is open unless this is null. */
  spaceId: string | null
  onOpenChange: (open: boolean) => void
  /**
   * Called before the dialog closes, and only if there is a page and the form is still mounted.
   */
  onCreated: (page: Page) => void
}

export function NewPageDialog({ spaceId, onOpenChange, onCreated }: NewPageDialogProps) {
  const { spaces } = useSpaces()
  // While the dialog fades out, it still shows the last space.
  const [shownId, setShownId] = useState(spaceId)
  // Setting state while rendering makes React render again at once, so the former space never
  // appears. Null is ignored: when `spaceId` goes from “s1” to null, `shownId` stays “s1”.
  if (spaceId !== null && spaceId !== shownId) setShownId(spaceId)
  const space = spaces.find(({ id }) => id === shownId)

  return (
    <Dialog open={spaceId !== null} onOpenChange={onOpenChange}>
      <DialogContent className="md:max-h-[calc(100dvh-2rem)] md:max-w-220 md:overflow-y-auto">
        <DialogHeader>
          <DialogTitle className="pr-6">
            New page
            {space && <span className="text-muted-foreground"> in {space.name}</span>}
          </DialogTitle>
          <DialogDescription>
            Pick what the page is for, or start from one you already have.
          </DialogDescription>
        </DialogHeader>
        <NewPageForm space={space} onClose={() => onOpenChange(false)} onCreated={onCreated} />
      </DialogContent>
    </Dialog>
  )
}

/** The new page is an empty page of this type or, with a `source`, a copy. */
interface Start {
  /**
   * Keeps its value while a source is chosen, but a copy takes its type from the source.
   */
  typeId: string
  source: Page | null
}

interface NewPageFormProps {
  /**
   * Undefined if no space has the shown id. The suggested name is then empty and `create` does
   * nothing.
   */
  space: Space | undefined
  onClose: () => void
  onCreated: (page: Page) => void
}

function NewPageForm({ space, onClose, onCreated }: NewPageFormProps) {
  const { addPage, copyPageInto, uniquePageName } = useSpaces()
  const [start, setStart] = useState<Start>({ typeId: 'tasks', source: null })
  // What the user wants copied. It outlives a change of the source, so `copy` still checks what
  // the type of the source allows.
  const [parts, setParts] = useState({ entries: false, setup: true })
  // Null means that the user has not typed. An empty string means that the field was cleared: it
  // stays visible, and the suggestion is used on submit.
  const [typed, setTyped] = useState<string | null>(null)
  const [busy, setBusy] = useState(false)
  const [refusal, setRefusal] = useState('')
  /**
   * The idempotency key of the new page. A retry reuses it: the first request may have created the page although its
   * response was lost.
   */
  const [attempt, setAttempt] = useState<{ key: string; name?: string }>(() => ({ key: randomId() }))
  const isMounted = useRef(false)
  useEffect(() => {
    // Set here and not only as the initial value, because Strict Mode runs the cleanup and then
    // the effect again in development.
    isMounted.current = true
    return () => void (isMounted.current = false)
  }, [])

  const defaultName = (from: Start) => from.source?.name ?? pageType(from.typeId)?.label ?? 'Untitled'
  const suggest = (from: Start) => (space ? uniquePageName(space.id, defaultName(from)) : '')
  // After an error with an unknown outcome, the name is pinned. If the lost request did create
  // “Tasks 2”, a fresh suggestion would differ, and the retry would no longer be the same request.
  const suggestion = attempt.name ?? suggest(start)
  // The dialog only asks for a name if the default name is taken. The field stays while the user is typing in it, even
  // if the default name is free by then.
  const showsNameField = typed !== null || suggestion !== defaultName(start)
  const name = typed ?? suggestion

  // Drops the typed and the pinned name, since both belong to the former choice. The key can stay
  // because `create` and `copy` add the type, or the source and its options, to it.
  const choose = (next: Start) => {
    setStart(next)
    setTyped(null)
    setAttempt({ key: attempt.key })
  }

  // Asks the server for the copy first, then copies what it did not report as copied. A missing
  // `copied` counts as nothing copied. The page is returned only after this second step, so it
  // does not open half filled.
  const copy = async (target: Space, source: Page, copyName: string): Promise<Page | null> => {
    const entries = parts.entries && canCopyData(source.typeId)
    const setup = parts.setup && canCopySettings(source.typeId)
    // With the key “k”, copying page 1 without entries but with setup gives “k 1 false true”. The
    // same try again gives the same key, while flipping a switch gives another.
    const options = { entries, setup, key: `${attempt.key} ${source.id} ${entries} ${setup}` }
    const page = await copyPageInto(target.id, source.id, copyName, options)
    if (page) {
      await copyPageContents(source.typeId, source.id, page.id, {
        data: entries && !page.copied?.entries,
        settings: setup && !page.copied?.settings,
      })
    }
    return page
  }

  const create = async (from: Start, pageName: string) => {
    // `aria-disabled` does not stop clicks by itself, so a second click during a request is
    // dropped here.
    if (!space || busy) return
    setBusy(true)
    setRefusal('')
    try {
      const page = from.source
        ? await copy(space, from.source, pageName)
        : await addPage(space.id, from.typeId, pageName, `${attempt.key} ${from.typeId}`)
      // If the user has closed the dialog in the meantime, the new page must not open.
      if (!isMounted.current) return
      // Without a page there is nothing to open, but the dialog still closes.
      if (page) onCreated(page)
      onClose()
    } catch (error) {
      setRefusal(errorMessage(error))
      // A refusal means that no page was made, so the next try is a new request. After any other
      // error the page may exist, so the key and the name are kept.
      setAttempt(isRefusal(error) ? { key: randomId() } : { key: attempt.key, name: pageName })
    }
    setBusy(false)
  }
  // “ Errands ” becomes “Errands”, and a name of spaces only falls back to the suggestion.
  const createNamed = () => void create(start, name.trim() || suggestion)
  const createAtOnce = (from: Start) => {
    choose(from)
    // Passes the choice and its name directly, because `start` and `name` hold the former choice
    // until the next render.
    void create(from, suggest(from))
  }

  const explain = () => {
    // The sentence has no end because the name field follows it.
    if (showsNameField) return `“${defaultName(start)}” is taken here. Call it`
    if (start.source) return `Copies “${start.source.name}” into ${space?.name}.`
    return `Adds a ${pageType(start.typeId)?.label} page to ${space?.name}.`
  }

  return (
    <>
      <div className="flex gap-6 max-md:flex-col">
        <TypeGrid
          chosen={start.source ? null : start.typeId}
          onChoose={(typeId) => choose({ typeId, source: null })}
          onCreate={(typeId) => createAtOnce({ typeId, source: null })}
        />
        <CopyColumn
          source={start.source}
          onChoose={(source) => choose({ ...start, source })}
          onCreate={(source) => createAtOnce({ ...start, source })}
          parts={parts}
          onParts={setParts}
        />
      </div>
      <DialogFooter className="items-center pt-5 max-md:flex-wrap">
        <div className="mr-auto flex min-w-0 items-center gap-2 text-small text-muted-foreground max-md:w-full">
          {refusal ? (
            <span role="alert" className="text-danger-text">
              {refusal}
            </span>
          ) : (
            <span className={cx('truncate', showsNameField && 'max-md:whitespace-normal')}>{explain()}</span>
          )}
          {showsNameField && (
            <Input
              key={defaultName(start)}
              autoFocus
              aria-label="Page name"
              data-limit={LIMITS.name}
              className="h-8 w-48 shrink-0 text-small"
              value={name}
              onFocus={({ target }) => target.select()}
              onChange={(event) => setTyped(event.target.value)}
              onKeyDown={(event) => {
                // An Enter that confirms a composition, as in Japanese input, must not create the
                // page.
                if (event.key === 'Enter' && !event.shiftKey && !isComposing(event)) createNamed()
              }}
            />
          )}
        </div>
        <Button variant="secondary" size="sm" onClick={onClose}>
          Cancel
        </Button>
        <Button size="sm" aria-disabled={busy || !suggestion} onClick={createNamed}>
          {busy && <LoaderCircle className="animate-spin" />}
          {start.source ? 'Create copy' : 'Create page'}
        </Button>
      </DialogFooter>
    </>
  )
}
