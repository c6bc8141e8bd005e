import { Trash2, X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type FocusEvent,
  type ReactNode,
} from 'react'
import { createPortal } from 'react-dom'
import { Button } from '@/components/ui/Button'
import { focusRegion, createFocusReturn } from '@/components/ui/layers/focusReturn'
import { IconButton } from '@/components/ui/IconButton'
import { cx } from '@/lib/cx'
import { focusedByKey } from '@/lib/input/focusedByKey'
import { isComposing, takesText } from '@/lib/input/keys'
import { usePhone } from '@/lib/useMediaQuery'
import { useCanEdit } from '@/workspace/focusMode'
import { useShell } from '@/workspace/shell'
import { panelStyle, usePanelWidth } from './panelWidth'
import { RefusedChanges } from '../refused/RefusedChanges'
import { usePageKeys } from '../usePageKeys'

interface PanelFrameProps {
  /** The type of the row. All panels of one type share their width in a tab. */
  records: { name: string; noun: string }
  /** The page is locked. Then, and where focus mode prevents editing, the panel is read-only. */
  locked?: boolean | undefined
  onDelete: () => void
  /** Small `IconButton`s before the delete button. Like that one, they are hidden while the panel is read-only. */
  actions?: ReactNode
  onClose: () => void
  /** Escape closes the panel only if the focus is inside. */
  keepsOpen?: boolean | undefined
  children: ReactNode
}

/** "Task details" */
const titleOf = ({ records: { noun } }: PanelFrameProps) =>
  `${noun.charAt(0).toUpperCase()}${noun.slice(1)} details`

/** Whether the fields of a panel are read-only, for those that render differently then. */
export function usePanelLocked(locked: boolean | undefined): boolean {
  return !useCanEdit() || locked === true
}

/**
 * Props for the element that contains the fields of a row. When another window locks the page, `inert` takes the focus
 * from the field in use. The blur event is stopped, since the page would refuse the text: it stays in the field
 * instead.
 */
export function usePanelFields(locked: boolean | undefined) {
  const stay = (event: FocusEvent) => event.stopPropagation()
  return { inert: usePanelLocked(locked), onBlurCapture: locked ? stay : undefined }
}

/** The frame of every detail panel: beside the page or, on a phone, a sheet over it. */
export function PanelFrame(props: PanelFrameProps) {
  const { panelSlot } = useShell()
  const phone = usePhone()
  const close = () => {
    // A field saves what was typed when it loses the focus.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    props.onClose()
  }
  if (phone) return <Sheet {...props} onClose={close} />
  return panelSlot && createPortal(<SidePanel {...props} onClose={close} />, panelSlot)
}

/** When the panel closes, the focus returns to where it was opened, unless something else has taken the focus. */
export function usePanelFocusReturn() {
  const [returnFocus] = useState(() => {
    const opener = document.activeElement
    // The row was opened from the search, so the focus goes to the row itself.
    return createFocusReturn(opener?.matches('main, [role=combobox]') ? null : opener)
  })
  const typing = useRef(false)
  // If the user is still typing, another window has deleted the row. The next key must not press a button somewhere
  // else.
  useLayoutEffect(() => () => void (typing.current = takesText(document.activeElement)), [])
  useEffect(
    () => () => {
      if (typing.current) return
      const isLost = () => document.activeElement === document.body
      requestAnimationFrame(() => {
        if (isLost()) returnFocus()
        // The row was opened with a tap, which focuses nothing.
        if (isLost()) createFocusReturn(document.querySelector('[data-row-id][aria-selected=true]'))()
        // The row was opened from a dialog that no longer exists.
        if (isLost()) focusRegion(document.querySelector('main'))
      })
    },
    [returnFocus],
  )
}

/** Moves the focus to the panel beside the page: to its first field or, if it is read-only, to its first button. */
export function focusPanel(): void {
  const panel = document.querySelector('aside[data-panel]')
  const first = panel?.querySelector('[inert]') ? 'header button' : 'textarea, input:not([hidden])'
  focusAtEnd(panel?.querySelector<HTMLElement>(first))
}

/** Moves the focus to the title, the first text area of every panel, also on a phone. */
export const focusTitle = () => focusAtEnd(document.querySelector<HTMLElement>('[data-panel] textarea'))

/** Selects the title of a new line, so that typing replaces it. Returns false if the line is not on screen yet. */
export function focusLine(id: string): boolean {
  const name = document.querySelector<HTMLTextAreaElement>(
    `[data-panel] [data-reorder-id="${CSS.escape(id)}"] textarea`,
  )
  name?.focus()
  name?.select()
  return name !== null
}

function focusAtEnd(element: HTMLElement | null | undefined): void {
  element?.focus()
  // Browsers put the cursor before the first letter.
  if (element instanceof HTMLTextAreaElement)
    element.setSelectionRange(element.value.length, element.value.length)
}

function SidePanel(props: PanelFrameProps) {
  const panel = useRef<HTMLElement>(null)
  const { width, handle } = usePanelWidth(props.records.name, panel)
  // A panel that replaces another one appears without animation.
  const [arriving] = useState(() => document.querySelector('[data-panel]') === null)
  usePanelFocusReturn()
  const enter = useEffectEvent(() => {
    // A panel that was opened by keyboard takes the focus: with Tab, thousands of rows could lie in between. It does
    // not take it while the user is typing, or if the panel was already open when the page was opened.
    const opener = document.activeElement
    if (!opener || !focusedByKey(opener) || opener.matches('main, input') || panel.current?.contains(opener))
      return
    focusPanel()
  })
  useEffect(() => enter(), [])
  usePageKeys(({ key }) => key === 'Escape' && !props.keepsOpen && props.onClose())
  return (
    <aside
      ref={panel}
      data-panel
      aria-label={titleOf(props)}
      className={cx(
        'relative z-20 flex h-full shrink-0 flex-col border-l border-border bg-card',
        arriving && 'animate-panel',
      )}
      style={panelStyle(width)}
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || event.defaultPrevented || isComposing(event)) return
        event.preventDefault()
        props.onClose()
      }}
    >
      <div
        {...handle}
        className="absolute inset-y-0 -left-0.5 z-10 w-1 cursor-col-resize touch-none outline-none hover:bg-primary/40 focus-visible:bg-primary active:bg-primary/40"
      />
      <Content {...props} heading={<h2 className="truncate">{titleOf(props)}</h2>} />
    </aside>
  )
}

const LAYERS = '[role=dialog], [role=alertdialog], [role=menu]'

function Sheet(props: PanelFrameProps) {
  const sheet = useRef<HTMLDivElement>(null)
  usePanelFocusReturn()
  return (
    // Not modal, or the menus of its fields could not scroll: they are rendered outside of the sheet.
    <Dialog.Root open modal={false} onOpenChange={props.onClose}>
      <Dialog.Portal>
        <div className="fixed inset-0 z-dialog animate-fade bg-black/50" />
        <Dialog.Content
          ref={sheet}
          data-panel
          data-lenis-prevent
          aria-describedby={undefined}
          // The focus goes to the sheet: a field would open the phone's keyboard, which covers half of it.
          onOpenAutoFocus={(event) => {
            event.preventDefault()
            sheet.current?.focus()
          }}
          onFocusOutside={(event) => {
            event.preventDefault()
            // Only layers above the sheet may take the focus, not the page behind it.
            if (event.target instanceof Element && !event.target.closest(LAYERS)) sheet.current?.focus()
          }}
          className="fixed inset-x-0 top-12 bottom-0 z-dialog flex animate-sheet flex-col rounded-t-dialog bg-card pb-[env(safe-area-inset-bottom)] shadow-dialog ring-1 ring-border outline-hidden"
        >
          <Content {...props} heading={<Dialog.Title className="truncate">{titleOf(props)}</Dialog.Title>} />
          <RefusedChanges />
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  )
}

function Content({ heading, ...props }: PanelFrameProps & { heading: ReactNode }) {
  const { records, locked, actions, onDelete, onClose, children } = props
  const fields = usePanelFields(locked)
  return (
    <>
      <header className="flex h-12 shrink-0 items-center gap-1 pr-3 pl-5 text-small text-soft-foreground">
        <div className="min-w-0 flex-1">{heading}</div>
        {!fields.inert && (
          <>
            {actions}
            <IconButton size="sm" danger label={`Delete ${records.noun}`} onClick={onDelete}>
              <Trash2 className="size-4" />
            </IconButton>
          </>
        )}
        <IconButton size="sm" label="Close details" onClick={onClose}>
          <X className="size-4" />
        </IconButton>
      </header>
      <div className="@container -mt-0.5 min-h-0 flex-1">
        <div
          {...fields}
          data-lenis-prevent
          className="h-full panel-fade overflow-y-auto overscroll-contain pt-1 pb-9 pl-5"
        >
          {/* The scroll bar appears in the margin, so it does not move the fields. */}
          <div className="flex w-[calc(100cqw-40px)] flex-col gap-3.5 *:shrink-0">{children}</div>
        </div>
      </div>
      <footer className="shrink-0 px-5 pt-1 pb-4">
        <Button variant="secondary" size="sm" className="w-full" onClick={onClose}>
          Done
        </Button>
      </footer>
    </>
  )
}
