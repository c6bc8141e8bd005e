import { ChevronRight, Ellipsis, PanelRight } from 'lucide-react'
import { use, type MouseEvent } from 'react'
import { DisclosureSlot, RowContext } from './cells'

interface RowNameProps {
  name: string
  /** Shown, muted, in place of an empty name. */
  untitled: string
  /** Struck through. */
  done?: boolean | undefined
  /** Behind the name: "2/5". */
  count?: string | undefined
  /** Names of this table leave room for the expand arrow; the column says `indent`. */
  slot?: boolean | undefined
  /** The arrow, where a row has lines to show under it. */
  disclosure?: { open: boolean; label: string; onToggle: () => void } | undefined
  openLabel: string
  onOpen: () => void
  /** Names the button that opens the `menu` of the `Row`. */
  menuLabel: string
}

/** Runs an action of the name cell, whose own click would open its editor. */
const only = (run: (button: HTMLElement) => void) => (event: MouseEvent<HTMLElement>) => {
  event.stopPropagation()
  run(event.currentTarget)
}

/** The content of a row's name cell. Its two buttons show over the name's end when pointer or keyboard come near. */
export function RowName(props: RowNameProps) {
  const {
    name,
    untitled,
    done = false,
    count,
    slot = false,
    disclosure,
    openLabel,
    onOpen,
    menuLabel,
  } = props
  const { near, openMenu } = use(RowContext)
  return (
    <>
      {slot && (
        <DisclosureSlot>
          {disclosure && (
            <button
              type="button"
              aria-label={disclosure.label}
              aria-expanded={disclosure.open}
              className="dt-button dt-arrow"
              onClick={only(disclosure.onToggle)}
            >
              <ChevronRight className="size-4" />
            </button>
          )}
        </DisclosureSlot>
      )}
      <span className="dt-title" data-untitled={!name || undefined} data-done={done || undefined}>
        {name || untitled}
      </span>
      {count && <span className="dt-count">{count}</span>}
      <span className="dt-actions">
        <button
          type="button"
          aria-label={openLabel}
          title="Open details"
          className="dt-button"
          onClick={only(onOpen)}
        >
          {near && <PanelRight className="size-4" />}
        </button>
        <button
          type="button"
          aria-label={menuLabel}
          aria-haspopup="menu"
          className="dt-button"
          onClick={only(openMenu)}
        >
          {near && <Ellipsis className="size-4" />}
        </button>
      </span>
    </>
  )
}
