import { CalendarDays, Luggage, MapPin, NotebookPen, Trash2, Wallet } from 'lucide-react'
import { ViewSwitch, type View } from '@/components/page/ViewSwitch'
import { IconButton } from '@/components/ui/IconButton'
import { useTabState } from '@/workspace/tabState'
import { Expenses } from '../expenses/Expenses'
import { Places } from '../places/Places'
import { Notes } from './Notes'
import { Packing } from './Packing'
import { Plan } from './Plan'
import type { TripSectionProps } from './section'
import { TextCommit } from './TextCommit'

const BODIES = { plan: Plan, places: Places, expenses: Expenses, packing: Packing, notes: Notes }

type SectionId = keyof typeof BODIES

const SECTIONS: readonly View<SectionId>[] = [
  { id: 'plan', label: 'Plan', icon: CalendarDays },
  { id: 'places', label: 'Places', icon: MapPin },
  { id: 'expenses', label: 'Expenses', icon: Wallet },
  { id: 'packing', label: 'Packing', icon: Luggage },
  { id: 'notes', label: 'Notes', icon: NotebookPen },
]

interface TripDetailProps extends TripSectionProps {
  /** The page is locked: only the section can be changed. */
  locked: boolean
  onDelete: () => void
}

export function TripDetail({ locked, onDelete, ...section }: TripDetailProps) {
  const { trip, pageId, onPatch } = section
  const [shown, show] = useTabState<SectionId>(`trips:${pageId}:section`, 'plan')
  const Body = BODIES[shown]
  return (
    <section aria-label={trip.title || 'Untitled trip'} className="grid gap-4">
      <header inert={locked} className="flex gap-2 rounded-card border border-border bg-card p-5">
        <TextCommit
          value={trip.title}
          aria-label="Trip name"
          placeholder="Name this trip"
          onCommit={(title) => onPatch({ title }, 'rename trip')}
          className="flex-1 font-display text-card"
        />
        <IconButton danger label="Delete trip" onClick={onDelete}>
          <Trash2 />
        </IconButton>
      </header>
      <ViewSwitch label="Trip section" views={SECTIONS} value={shown} onChange={show} />
      <div inert={locked}>
        <Body {...section} />
      </div>
    </section>
  )
}
