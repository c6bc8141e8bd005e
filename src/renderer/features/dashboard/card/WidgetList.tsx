import { use, type ReactNode } from 'react'
import { LongList } from '@/components/page/LongList'
import { NarrowCard } from './NarrowCard'
import { WidgetBody } from './WidgetBody'
import { RowsScroller } from './RowsScroller'

export const WIDGET_ROW = 40
const TWO_LINES = 60

interface WidgetListProps<Item extends { id: string }> {
  items: readonly Item[]
  /** Keeps a row's element when the row gets another id. */
  keyOf?: ((item: Item) => string) | undefined
  /** In px; by default one line for each, and two in a narrow card. */
  heightOf?: ((item: Item, narrow: boolean) => number) | undefined
  /** Its rows have nothing to press, so the list itself takes the keys that scroll. */
  readOnly?: boolean | undefined
  /** Scrolls this row into view, once for every new object. */
  reveal?: { id: string } | null | undefined
  /** Pointer and focus have both left the rows. */
  onLeave?: (() => void) | undefined
  children: (item: Item) => ReactNode
}

const idOf = ({ id }: { id: string }) => id
export const rowHeight = (_: unknown, narrow: boolean) => (narrow ? TWO_LINES : WIDGET_ROW)

/** The rows of a widget in a box that scrolls by itself. Only those in view exist. */
export function WidgetList<Item extends { id: string }>({
  items,
  keyOf = idOf,
  heightOf = rowHeight,
  readOnly = false,
  reveal,
  onLeave,
  children,
}: WidgetListProps<Item>) {
  const narrow = use(NarrowCard)
  return (
    <WidgetBody>
      <RowsScroller
        tabIndex={readOnly ? 0 : undefined}
        className="rounded-field focus-ring -outline-offset-2"
        onPointerLeave={({ currentTarget }) => !currentTarget.contains(document.activeElement) && onLeave?.()}
        onBlur={({ currentTarget, relatedTarget }) => {
          if (!currentTarget.contains(relatedTarget) && !currentTarget.matches(':hover')) onLeave?.()
        }}
      >
        {/* Every row has a line above it, the first one's lies outside. */}
        <div className="-mt-px">
          <LongList items={items} keyOf={keyOf} heightOf={(item) => heightOf(item, narrow)} reveal={reveal}>
            {children}
          </LongList>
        </div>
      </RowsScroller>
    </WidgetBody>
  )
}
