import { use, type ReactNode } from 'react'
import { LongList } from '@/components/page/LongList'
import { NarrowCard } from './NarrowCard'
import { WidgetBody } from './WidgetBody'
import { RowsScroller } from './RowsScroller'

export const WIDGET_ROW = 40
const TWO_LINES = 60

interface WidgetListProps<Item extends { id: string }> {
  items: readonly Item[]
  /** A key that stays the same when the item's id changes. */
  keyOf?: ((item: Item) => string) | undefined
  /** The height in px. By default one line, or two in a narrow card. */
  heightOf?: ((item: Item, narrow: boolean) => number) | undefined
  /** The rows have no controls, so the list itself takes the focus and can be scrolled by keyboard. */
  readOnly?: boolean | undefined
  /** Scrolls to this item, once for every new object. */
  reveal?: { id: string } | null | undefined
  /** Called when neither the pointer nor the focus is in the list any more. */
  onLeave?: (() => void) | undefined
  children: (item: Item) => ReactNode
}

const idOf = ({ id }: { id: string }) => id
export const rowHeight = (_: unknown, narrow: boolean) => (narrow ? TWO_LINES : WIDGET_ROW)

/** The rows of a widget in a box that scrolls. Only those in view are rendered. */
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
        {/* Every row has a line above it. This margin hides the first one. */}
        <div className="-mt-px">
          <LongList items={items} keyOf={keyOf} heightOf={(item) => heightOf(item, narrow)} reveal={reveal}>
            {children}
          </LongList>
        </div>
      </RowsScroller>
    </WidgetBody>
  )
}
