import { defaultRangeExtractor, useVirtualizer, type Range } from '@tanstack/react-virtual'
import { useMemo } from 'react'
import { sizeOf, type RowPlaces } from './rowPlaces'

/** The indexes of the rows to draw: those in view, a few around them, and the rows in `keep` wherever they are. */
export function useShownRows(
  places: RowPlaces,
  margin: number | null,
  scroller: HTMLElement | null,
  keep: readonly (string | null)[],
): readonly number[] {
  // The compiler leaves this hook alone, and new functions here would make every scroll place all rows anew.
  const sizes = useMemo(
    () => ({
      getItemKey: (index: number) => places.ids[index] ?? index,
      estimateSize: (index: number) => sizeOf(places, index),
    }),
    [places],
  )
  const kept = keep.map((id) => (id === null ? -1 : places.ids.indexOf(id))).filter((index) => index >= 0)

  // eslint-disable-next-line react-hooks/incompatible-library -- plain data leaves this hook, never the virtualizer
  const rows = useVirtualizer({
    ...sizes,
    count: margin === null ? 0 : places.ids.length,
    getScrollElement: () => scroller,
    scrollMargin: margin ?? 0,
    overscan: 6,
    rangeExtractor: (range: Range) => {
      const shown = defaultRangeExtractor(range)
      // In the order of the table: an element that has the focus must not be moved in the page.
      return kept.every((index) => shown.includes(index))
        ? shown
        : [...new Set([...shown, ...kept])].sort((a, b) => a - b)
    },
  })
  return rows.getVirtualItems().map(({ index }) => index)
}
