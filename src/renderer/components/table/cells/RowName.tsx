import { ChevronRight, PanelRight } from 'lucide-react'
import { use, type MouseEvent, type ReactNode } from 'react'
import { MoreDots } from '@/components/ui/icons/dots'
import { DisclosureSlot, RowContext } from './cells'

interface RowNameProps {
  name: string
  /** Strikes the name through. */
  done?: boolean | undefined
  faded?: boolean | undefined
  /** Shown after the name, such as "2/5". */
  count?: string | undefined
  /** Shown before the name. */
  children?: ReactNode
}

/** A click handler for buttons in the name cell. Without it, the click would also open the cell's editor. */
const buttonClick = (run: (button: HTMLElement) => void) => (event: MouseEvent<HTMLElement>) => {
  event.stopPropagation()
  run(event.currentTarget)
}

/** The content of a name cell. Its two buttons appear over the end of the name on hover and on focus. */
export function RowName({ name: typed, done = false, faded = false, count, children }: RowNameProps) {
  const name = typed.trim()
  const row = use(RowContext)
  if (!row) throw new Error('RowName must be used inside <Row>')
  const { noun, nameId, near, lines, openMenu, openDetails } = row
  return (
    <>
      {lines && (
        <DisclosureSlot>
          {lines.count > 0 && (
            <button
              type="button"
              aria-label={`${lines.unfolded ? 'Hide' : 'Show'} ${lines.noun}s`}
              aria-expanded={lines.unfolded}
              className="dt-button dt-arrow"
              onClick={buttonClick(lines.onToggle)}
            >
              <ChevronRight className="size-4" />
            </button>
          )}
        </DisclosureSlot>
      )}
      {children}
      <span
        id={nameId}
        className="dt-title"
        data-untitled={!name || undefined}
        data-faded={faded || undefined}
        data-done={done || undefined}
      >
        {name || `Untitled ${noun}`}
      </span>
      {count && (
        <span id={`${nameId}-count`} className="dt-count">
          {count}
        </span>
      )}
      <span className="dt-actions">
        <button
          type="button"
          aria-label={`Open ${name || noun}`}
          title="Open details"
          className="dt-button"
          onClick={buttonClick(openDetails)}
        >
          {near && <PanelRight className="size-4" />}
        </button>
        <button
          type="button"
          aria-label={`Actions for ${name || noun}`}
          aria-haspopup="menu"
          className="dt-button"
          onClick={buttonClick(openMenu)}
        >
          {near && <MoreDots className="size-4" />}
        </button>
      </span>
    </>
  )
}
