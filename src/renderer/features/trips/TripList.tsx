/*
 * Shows the search field, the buttons and the scrolling list of trip cards. It holds no search
 * state: typed text goes up through `onQuery`, and the trips come back already filtered and
 * sorted. `LongList` places each row by the height from `cardHeight`, so row heights here are
 * computed and not measured from the cards.
 */
import { Plus, Search, Settings2 } from 'lucide-react'
import { LongList } from '@/components/page/LongList'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { IconButton } from '@/components/ui/IconButton'
import type { Currency } from '@/lib/money'
import { useStable } from '@/lib/useStable'
import { useCanCreate } from '@/workspace/focusMode'
import type { RowIds } from '@/workspace/records/ids'
import type { Trip } from './model'
import { cardHeight, TripCard } from './TripCard'
import { useTwoColumns } from './TripsColumns'

/**
 * The space below a card in px. It is counted in `heightOf` and also drawn as padding inside the
 * row, and the two must stay equal. A card of 113 px takes a row of 123 px.
 */
const GAP = 10

interface TripListProps {
  /** The trips that match the search, sorted. */
  trips: readonly Trip[]
  /**
   * Supplies the list keys, so a row is identified by `ids.key(id)` and not by the bare id.
   */
  ids: RowIds
  openId: string | undefined
  today: string
  currency: Currency
  /**
   * Disables "New trip". Searching and opening a trip stay possible.
   */
  locked: boolean
  reveal: { id: string } | null
  /**
   * The text of the search field, owned by the parent. The field shows a typed letter only after
   * `onQuery` has led to a new value here.
   */
  query: string
  onQuery: (text: string) => void
  onOpen: (id: string) => void
  onAdd: () => void
  /** Undefined if the user may not open the page settings. */
  onOpenSettings: (() => void) | undefined
}

export function TripList(props: TripListProps) {
  const { trips, ids, openId, today, currency, locked, reveal, query, onQuery, onAdd, onOpenSettings } = props
  // Without the right to create, the button is left out, while a locked page shows it disabled.
  const canCreate = useCanCreate()
  const isWide = useTwoColumns()
  // `props.onOpen` may be a new function on every render, which would defeat the `memo` of
  // `TripCard` and render every visible card again. The cards therefore get the one from
  // `useStable`.
  const { onOpen } = useStable({ onOpen: props.onOpen })
  return (
    <>
      <div className="flex shrink-0 items-center gap-2 pb-2.5">
        <div className="relative min-w-0 flex-1">
          <Search className="pointer-events-none absolute top-2 left-2.5 size-4 text-muted-foreground" />
          <Input
            aria-label="Search trips"
            placeholder="Search trips"
            value={query}
            onChange={({ target }) => onQuery(target.value)}
            className="h-8 rounded-control pl-8 text-small"
          />
        </div>
        {canCreate && (
          <Button size="sm" disabled={locked} onClick={onAdd}>
            <Plus />
            New trip
          </Button>
        )}
        {onOpenSettings && (
          <IconButton label="Trips settings" onClick={onOpenSettings}>
            <Settings2 />
          </IconButton>
        )}
      </div>
      {trips.length === 0 && <p className="py-6 text-center text-muted-foreground">No trips match.</p>}
      {/* The padding leaves room for the focus rings of the cards. */}
      <div data-lenis-prevent className="-mx-1 -mt-1 px-1 pt-1 lg:min-h-0 lg:overflow-y-auto">
        <LongList
          // In two columns the list scrolls by itself, in one column with the page. With a new key, `LongList` looks
          // for its scroll container again.
          key={String(isWide)}
          items={trips}
          keyOf={({ id }) => ids.key(id)}
          heightOf={(trip) => cardHeight(trip, today) + GAP}
          reveal={reveal}
        >
          {(trip) => (
            <div className="h-full" style={{ paddingBottom: GAP }}>
              <TripCard
                trip={trip}
                today={today}
                currency={currency}
                active={trip.id === openId}
                onOpen={onOpen}
              />
            </div>
          )}
        </LongList>
      </div>
    </>
  )
}
