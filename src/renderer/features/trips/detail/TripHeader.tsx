/*
 * Shows and edits the main data of a trip: name, destination, status, dates, colour and budget,
 * with a line of facts derived from them. The fields write through `onPatch` and keep no copy of
 * the trip here. The name and the destination are typed into drafts first, and are written when
 * their field is left. Whether the header can be used at all is decided by the element around it,
 * whose `inert` also hides the delete button.
 */
import { Trash2 } from 'lucide-react'
import { Fragment } from 'react'
import { DayField } from '@/components/page/panel/DayField'
import { PanelField } from '@/components/page/panel/panelFields'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { IconButton } from '@/components/ui/IconButton'
import { counted } from '@/lib/counted'
import type { Currency } from '@/lib/money'
import { useToday } from '@/lib/useToday'
import {
  withStartDate,
  withEndDate,
  spentOf,
  STATUSES,
  statusMeta,
  tripLength,
  whenText,
  type Trip,
} from '../model'
import { BudgetMeter } from './BudgetMeter'
import { ColorDots } from './ColorDots'
import type { PatchTrip } from './section'
import { TripTextField } from './TripTextField'

interface TripHeaderProps {
  trip: Trip
  /**
   * The currency comes from the settings, not from the trip, and is used for the budget meter.
   */
  currency: Currency
  onPatch: PatchTrip
  onDelete: () => void
}

export function TripHeader({ trip, currency, onPatch, onDelete }: TripHeaderProps) {
  const today = useToday()
  // May be empty for a trip without dates, in which case the line of facts leaves the length out.
  const length = tripLength(trip)
  // Empty facts are dropped before rendering, so the separating dots stand just between facts that
  // show: three facts get two dots, two get one. The text of a fact is also its React key, so no
  // two facts may read the same.
  const facts = [
    whenText(trip, today),
    length && counted(length, 'day'),
    counted(trip.places.length, 'place'),
  ]
  // Both date fields ignore an empty day, so a date can be replaced here but not cleared. They
  // patch with a function because `withStartDate` and `withEndDate` take the whole trip, and it
  // should be the current one, not that of the last render. The name takes the focus by itself
  // while it is empty, so a new trip can be named at once.
  return (
    <>
      <div className="flex items-center gap-2">
        <TripTextField
          part="title"
          value={trip.title}
          limit="line"
          aria-label="Trip name"
          placeholder="Name this trip"
          autoFocus={!trip.title}
          onCommit={(title) => onPatch({ title }, 'rename trip')}
          className="flex-1 font-display text-dialog"
        />
        <IconButton danger label="Delete trip" onClick={onDelete} className="in-[[inert]]:hidden">
          <Trash2 />
        </IconButton>
      </div>
      <div className="mt-1.5 grid grid-cols-2 gap-x-5 gap-y-3 md:@xl:grid-cols-[1.35fr_1fr_1fr_1fr]">
        <PanelField label="Destination" className="max-md:col-span-2">
          <TripTextField
            part="destination"
            value={trip.destination}
            limit="line"
            aria-label="Destination"
            placeholder="Where to?"
            onCommit={(destination) => onPatch({ destination })}
            className="w-[calc(100%+12px)]"
          />
        </PanelField>
        <PanelField label="Status" className="max-md:col-span-2">
          <ChoiceField
            aria-label="Status"
            options={STATUSES}
            resolve={statusMeta}
            value={trip.status}
            onChange={(status) => onPatch({ status })}
            className="-ml-1.5 min-h-7 py-0.5"
          />
        </PanelField>
        <PanelField label="From">
          <DayField
            required
            plain
            label="From"
            value={trip.startDate}
            near={trip.endDate}
            onChange={(day) => day && onPatch((now) => withStartDate(day, now))}
          />
        </PanelField>
        <PanelField label="To (last day)">
          <DayField
            required
            plain
            label="To (last day)"
            value={trip.endDate}
            near={trip.startDate}
            onChange={(day) => day && onPatch((now) => withEndDate(day, now))}
          />
        </PanelField>
      </div>
      <div className="mt-3 mb-2 flex flex-wrap items-center justify-between gap-x-6 gap-y-3">
        <p className="text-small text-soft-foreground">
          {facts.filter(Boolean).map((fact, index) => (
            <Fragment key={fact}>
              {index > 0 && <span className="px-2 text-muted-foreground">·</span>}
              {fact}
            </Fragment>
          ))}
        </p>
        <ColorDots value={trip.color} onChange={(color) => onPatch({ color })} />
      </div>
      <BudgetMeter trip={trip} spent={spentOf(trip)} currency={currency} onPatch={onPatch} />
    </>
  )
}
