import { Calendar, Luggage, MapPin, NotebookPen, Wallet } from 'lucide-react'
import { useLayoutEffect, useRef } from 'react'
import { usePanelFields, usePanelFocusReturn } from '@/components/page/panel/PanelFrame'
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

/** Sections that react even if the trip cannot be changed, so that photos can be opened and long texts scrolled. */
const READABLE: ReadonlySet<SectionId> = new Set(['places', 'notes'])

/** Sections whose items can be ticked in focus mode, as tasks can. */
const TICKABLE: ReadonlySet<SectionId> = new Set(['plan', 'packing'])

interface TripDetailProps extends TripSectionProps {
  /** Whether the page is locked. The user can still switch between the sections. */
  locked: boolean
  onDelete: () => void
}

export function TripDetail({ locked, onDelete, ...section }: TripDetailProps) {
  const { trip, pageId, settings, onPatch } = section
  const [shown, show] = useTabState<SectionId>(`trips:${pageId}:section`, 'plan')
  const fields = usePanelFields(locked)
  usePanelFocusReturn()
  const header = useRef<HTMLElement>(null)
  // The page may still be scrolled to the end of the previous trip.
  useLayoutEffect(() => {
    header.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  const Body = BODIES[shown]
  const isOpen = READABLE.has(shown) || (TICKABLE.has(shown) && !locked)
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
          // In a narrow column, the five views fit only without their icons.
          className="my-4 @max-[22rem]:[&_button]:px-1.5 @max-[30rem]:[&_svg]:hidden"
        />
        <div {...fields} inert={fields.inert && !isOpen}>
          <Body {...section} />
        </div>
      </section>
    </OpenTrip>
  )
}
