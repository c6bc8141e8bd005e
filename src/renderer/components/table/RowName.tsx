import { ChevronRight, PanelRight } from 'lucide-react'
import { ActionsButton } from '@/components/ui/menu'
import { cx } from '@/lib/cx'
import type { MenuItems } from '@/lib/menu'
import { DisclosureSlot } from './cells'

interface RowNameProps {
  name: string
  /** Shown, muted, in place of an empty name. */
  untitled: string
  /** Struck through. */
  done?: boolean | undefined
  /** Behind the name: "2/5". */
  count?: string | undefined
  /** Names of this table leave room for the expand arrow. */
  slot?: boolean | undefined
  /** The arrow, where a row has lines to show under it. */
  disclosure?: { open: boolean; label: string; onToggle: () => void } | undefined
  openLabel: string
  onOpen: () => void
  menuLabel: string
  menu: MenuItems
  onMenuOpen?: ((open: boolean) => void) | undefined
}

/** The content of a row's name cell. Its two buttons show over the name's end when pointer or keyboard come near. */
export function RowName({
  name,
  untitled,
  done = false,
  count,
  slot = false,
  disclosure,
  openLabel,
  onOpen,
  menuLabel,
  menu,
  onMenuOpen,
}: RowNameProps) {
  return (
    <>
      {slot && (
        <DisclosureSlot>
          {disclosure && (
            <button
              type="button"
              aria-label={disclosure.label}
              aria-expanded={disclosure.open}
              className="relative -left-1 grid size-5 flex-none place-items-center rounded-menu text-muted-foreground focus-ring hover:bg-fill-2 hover:text-foreground"
              onClick={(event) => {
                event.stopPropagation()
                disclosure.onToggle()
              }}
            >
              <ChevronRight className={cx('size-4 transition-transform', disclosure.open && 'rotate-90')} />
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
          className="grid size-6 flex-none place-items-center rounded-menu text-muted-foreground focus-ring hover:bg-fill-2 hover:text-foreground"
          onClick={(event) => {
            event.stopPropagation()
            onOpen()
          }}
        >
          <PanelRight className="size-4" />
        </button>
        <ActionsButton items={menu} label={menuLabel} align="end" onOpenChange={onMenuOpen} />
      </span>
    </>
  )
}
