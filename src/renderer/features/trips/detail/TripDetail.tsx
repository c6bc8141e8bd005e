import { Calendar, Luggage, MapPin, NotebookPen, Wallet } from 'lucide-react'
import { useLayoutEffect, useRef } from 'react'
import { usePanelFields, useWayBack } from '@/components/page/panel/PanelFrame'
import { ViewSwitch, type View } from '@/components/page/ViewSwitch'
import { useTabState } from '@/workspace/tabState'
import { Expenses } from '../expenses/Expenses'
import { Places } from '../places/Places'
import { Notes } from './Notes'
import { Packing } from './Packing'
import { Plan } from './Plan'
import { titleOf } from '../model'
import type { TripSectionProps } from './section'
import { TripHeader } from './TripHeader'
import { OpenTrip } from './useTripDraft'

const BODIES = { plan: Plan, places: Places, expenses: Expenses, packing: Packing, notes: Notes }

type SectionId = keyof typeof BODIES

const SECTIONS: readonly View<SectionId>[] = [
  { id: 'plan', label: 'Plan', icon: Calendar },
  { id: 'places', label: 'Places', icon: MapPin },
  { id: 'expenses', label: 'Expenses', icon: Wallet },
  { id: 'packing', label: 'Packing', icon: Luggage },
  { id: 'notes', label: 'Notes', icon: NotebookPen },
]

/** They hold more than they show, so what may not be changed can still be opened and scrolled. */
const READABLE: ReadonlySet<SectionId> = new Set(['places', 'notes'])

/** In focus mode their items can still be ticked, as tasks can. */
const TICKED: ReadonlySet<SectionId> = new Set(['plan', 'packing'])

interface TripDetailProps extends TripSectionProps {
  /** The page is locked: only another section can be chosen. */
  locked: boolean
  onDelete: () => void
}

export function TripDetail({ locked, onDelete, ...section }: TripDetailProps) {
  const { trip, pageId, settings, onPatch } = section
  const [shown, show] = useTabState<SectionId>(`trips:${pageId}:section`, 'plan')
  const fields = usePanelFields(locked)
  useWayBack()
  const header = useRef<HTMLElement>(null)
  // The trip before may have been read to its end.
  useLayoutEffect(() => {
    header.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  const Body = BODIES[shown]
  const isOpen = READABLE.has(shown) || (TICKED.has(shown) && !locked)
  return (
    <OpenTrip value={{ id: trip.id, pageId, locked }}>
      <section aria-label={titleOf(trip)} className="@container">
        <header
          ref={header}
          {...fields}
          className="@container scroll-my-4.5 rounded-card border border-border bg-card px-5 pt-3.5 pb-4.5 shadow-card max-lg:scroll-mt-14"
        >
          <TripHeader trip={trip} currency={settings.currency} onPatch={onPatch} onDelete={onDelete} />
        </header>
        <ViewSwitch
          label="Trip section"
          views={SECTIONS}
          value={shown}
          onChange={show}
          // In a narrow column all five have room without their signs.
          className="my-4 @max-[22rem]:[&_button]:px-1.5 @max-[30rem]:[&_svg]:hidden"
        />
        <div {...fields} inert={fields.inert && !isOpen}>
          <Body {...section} />
        </div>
      </section>
    </OpenTrip>
  )
}
