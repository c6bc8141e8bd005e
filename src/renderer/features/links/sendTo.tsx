import { X } from 'lucide-react'
import { isTooLong, LIMITS } from '../../../shared/limits.ts'
import { ActionsMenu } from '@/components/ui/layers/menu'
import type { Icon, MenuItem } from '@/lib/menu'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import { pagesOfType, placedName, targetItems } from '@/workspace/placedPages'
import { stageHandoff } from '@/workspace/revealBus'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Page, PageTypeId } from '@/workspace/types'

interface Receiver {
  typeId: PageTypeId
  label: string
  icon: Icon
  noun: string
  /** Whether the rows have a body below their title. */
  document?: boolean | undefined
}

/** The page types that can create a row from a text. */
const RECEIVERS: readonly Receiver[] = [
  { typeId: 'tasks', label: 'Tasks', icon: PAGE_ICONS.tasks, noun: 'task' },
  { typeId: 'habits', label: 'Habits', icon: PAGE_ICONS.habits, noun: 'habit' },
  { typeId: 'goals', label: 'Goals', icon: PAGE_ICONS.goals, noun: 'goal' },
  { typeId: 'notes', label: 'Notes', icon: PAGE_ICONS.notes, noun: 'note', document: true },
  { typeId: 'budget', label: 'Budget', icon: PAGE_ICONS.budget, noun: 'budget' },
  { typeId: 'bookshelf', label: 'Bookshelf', icon: PAGE_ICONS.bookshelf, noun: 'book' },
]

interface HandoffText {
  title: string
  notes: string
}

/** Returns the fields of the new row, or null if the text is blank. */
export function splitForRow(
  text: string,
  { document = false }: { document?: boolean | undefined } = {},
): HandoffText | null {
  const whole = text.trim()
  if (!whole) return null
  if (!document && !isTooLong(whole, LIMITS.line))
    return { title: whole.replace(/\s*[\r\n]+\s*/g, ' '), notes: '' }
  const [first = '', ...rest] = whole.split('\n')
  const title = first.slice(0, LIMITS.line)
  return { title: title.trim(), notes: [first.slice(title.length), ...rest].join('\n').trim() }
}

interface Sent {
  pageId: string
  pageName: string
}

/** Called when the text is sent. The function that it returns is called once the other page has stored the new row. */
type OnSend = (() => ((sent: Sent) => void) | undefined) | undefined

/** Returns for each receiver its pages, and a function that sends the text to one of them. */
function useReceivers() {
  const { spaces } = useSpaces()
  const { openPage } = useTabs()
  return (getText: () => string, onSend: OnSend) =>
    RECEIVERS.map((receiver) => {
      const targets = pagesOfType(spaces, receiver.typeId)
      const send = ({ id, name }: Page) => {
        const fields = splitForRow(getText(), receiver)
        if (!fields) return
        const onStored = onSend?.()
        stageHandoff(id, { ...fields }, () => onStored?.({ pageId: id, pageName: name }))
        openPage(id)
      }
      return { receiver, targets, send, items: targetItems(targets, send) }
    })
}

/** Returns a function that creates the menu items for sending a text to another page. */
export function useSendTo(): (getText: () => string, onSend: OnSend) => MenuItem[] {
  const receiversOf = useReceivers()
  return (getText, onSend) =>
    receiversOf(getText, onSend).map(({ receiver: { typeId, label, icon }, items }) =>
      items.length > 0
        ? { id: typeId, label: `Add to ${label}`, icon, items }
        : { id: typeId, label: `Add to ${label} — no page yet`, icon, disabled: true },
    )
}

/** The menu items for a single text. */
export const useSendToItems = (getText: () => string, onSend?: OnSend): MenuItem[] =>
  useSendTo()(getText, onSend)

interface SendToBarProps {
  text: string
  onSent: () => void
  onDismiss: () => void
}

const buttonStyles =
  'flex h-8 shrink-0 items-center gap-1.5 rounded-control px-2.5 text-small font-medium text-soft-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground data-[state=open]:bg-fill-3 aria-disabled:opacity-50 aria-disabled:hover:bg-transparent [&_svg]:size-[15px]'

/** A toolbar that sends the selected text to another page. */
export function SendToBar({ text, onSent, onDismiss }: SendToBarProps) {
  const receivers = useReceivers()(
    () => text,
    () => {
      onSent()
      return undefined
    },
  )
  return (
    <div
      role="toolbar"
      aria-label="Send selection to a page"
      // A press must not clear the selection.
      onMouseDown={(event) => event.preventDefault()}
      className="fixed bottom-6 left-1/2 z-drawer mb-(--foot-h) flex max-w-[calc(100vw-2rem)] -translate-x-1/2 animate-pop items-center gap-0.5 overflow-x-auto rounded-popover bg-popover p-1.5 shadow-menu ring-1 ring-border max-md:bottom-20"
    >
      <span className="max-w-56 min-w-16 truncate px-2 text-small text-muted-foreground">
        {`“${text.trim().replace(/\s+/g, ' ')}”`}
      </span>
      {receivers.map(({ receiver, targets, send, items }) => {
        const [only, ...others] = targets
        const content = (
          <>
            <receiver.icon />
            {receiver.label}
          </>
        )
        if (others.length > 0) {
          return (
            <ActionsMenu key={receiver.typeId} items={items} side="top" align="center">
              <button type="button" className={buttonStyles}>
                {content}
              </button>
            </ActionsMenu>
          )
        }
        const disabledReason = !only
          ? `There is no ${receiver.noun} page to send this to yet.`
          : only.locked
            ? `${placedName(only)} is locked.`
            : undefined
        return (
          <button
            key={receiver.typeId}
            type="button"
            title={disabledReason}
            aria-disabled={disabledReason !== undefined || undefined}
            className={buttonStyles}
            onClick={() => {
              if (only && !disabledReason) send(only)
            }}
          >
            {content}
          </button>
        )
      })}
      <button type="button" aria-label="Dismiss" title="Dismiss" className={buttonStyles} onClick={onDismiss}>
        <X />
      </button>
    </div>
  )
}
