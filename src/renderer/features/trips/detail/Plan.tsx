/*
 * Shows the itinerary in groups, one for each day and one for what has no day, below a form that
 * adds entries. `Plan` derives the days and the groups from the trip and turns each edit into a
 * patch of the whole itinerary. `PlanLine` reports changes of one entry, and `AddToPlan` builds a
 * complete new entry around the title it gets from `AddItem`.
 */
import { Clock } from 'lucide-react'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { TimeField } from '@/components/ui/fields/TimeField'
import { SelectField } from '@/components/ui/fields/SelectField'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { formatTime, parseTime } from '@/lib/time'
import { useCanEdit } from '@/workspace/focusMode'
import { newId, planOf, tripDays, withChanged, without, type TripPlanItem } from '../model'
import { AddItem } from './AddItem'
import { RemoveButton } from './RemoveButton'
import type { TripSectionProps } from './section'
import { SectionCard } from './SectionCard'
import { TripTextField } from './TripTextField'
import { useTripDraft } from './useTripDraft'

/**
 * The index starts at 0, so the first day reads "Day 1". The day select and the accessible names
 * of the groups share this text.
 */
const dayLabel = (day: string, index: number) => `Day ${index + 1} · ${formatDayDate(day)}`

export function Plan({ trip, onPatch }: TripSectionProps) {
  const days = tripDays(trip)
  // A heading takes its number from the position of its group. The numbers match those in the day
  // select as long as the groups with a day come first, in the order of `days`. The group with an
  // empty `day` is the unscheduled one.
  const groups = planOf(trip)
  // Changes one entry by id in the itinerary that `onPatch` hands in, so that quick edits of
  // different entries do not overwrite each other.
  const change = (id: string, fields: Partial<TripPlanItem>) =>
    onPatch(({ itinerary }) => ({ itinerary: withChanged(itinerary, id, fields) }))
  return (
    <SectionCard>
      <AddToPlan
        days={days}
        onAdd={(item) => onPatch(({ itinerary }) => ({ itinerary: [...itinerary, item] }), 'add to plan')}
      />
      {days.length === 0 && (
        <p className="mt-3 text-small text-muted-foreground">
          Set the trip&apos;s dates to plan it day by day.
        </p>
      )}
      {groups.map(({ day, items }, index) => (
        <section
          key={day}
          aria-label={day ? dayLabel(day, index) : 'Unscheduled'}
          className="mt-2.5 border-t border-border pt-2.5 first-of-type:mt-3.5 md:flex md:flex-wrap md:gap-x-2"
        >
          <h2 className="shrink-0 py-1.5 text-small text-soft-foreground md:w-42">
            <span className="font-semibold text-foreground">{day ? `Day ${index + 1}` : 'Unscheduled'}</span>
            {day && <span className="font-display">{` · ${formatDayDate(day)}`}</span>}
          </h2>
          {items.length === 0 ? (
            <p className="py-1.5 text-small text-muted-foreground">Nothing planned.</p>
          ) : (
            <ul className="min-w-0 flex-1 basis-80">
              {items.map((item) => (
                <PlanLine
                  key={item.id}
                  item={item}
                  onChange={(fields) => change(item.id, fields)}
                  onRemove={() =>
                    onPatch(
                      ({ itinerary }) => ({ itinerary: without(itinerary, item.id) }),
                      'remove from plan',
                    )
                  }
                />
              ))}
            </ul>
          )}
        </section>
      ))}
    </SectionCard>
  )
}

interface PlanLineProps {
  item: TripPlanItem
  /**
   * Gets just the fields that change, such as `done` or `title`. The rest of the entry is kept.
   */
  onChange: (fields: Partial<TripPlanItem>) => void
  onRemove: () => void
}

/**
 * Ticking stays outside the inert wrapper around the title, so an entry can be ticked in focus
 * mode while its text cannot be edited. The entry's id also names the draft of its title, which
 * keeps the drafts of different lines apart.
 */
function PlanLine({ item: { id, time, title, done }, onChange, onRemove }: PlanLineProps) {
  const { hour12 } = useAppSettings().settings
  return (
    <li
      className={cx(
        'group -mx-2 flex min-h-8 items-center gap-x-3 rounded-control px-2 transition-colors hover:bg-fill-2',
        // On a phone, the time and the title do not fit into one line.
        time && 'max-md:flex-wrap',
      )}
    >
      <Checkbox aria-label="Done" checked={done} onCheckedChange={() => onChange({ done: !done })} />
      <span className="w-16 shrink-0 font-display text-small text-soft-foreground tabular-nums max-md:flex-1 max-md:empty:hidden">
        {time && formatTime(parseTime(time), hour12)}
      </span>
      <div inert={!useCanEdit()} className="contents">
        <TripTextField
          part={id}
          value={title}
          aria-label="Plan item"
          onCommit={(text) => onChange({ title: text })}
          className={cx(
            'mx-0 flex-1 hover:bg-transparent',
            time ? 'max-md:order-last max-md:ml-5.5 max-md:basis-[calc(100%-1.375rem)]' : 'max-md:-ml-1.5',
            done && 'text-muted-foreground line-through decoration-faint',
          )}
        />
      </div>
      <RemoveButton label="Remove from plan" onClick={onRemove} />
    </li>
  )
}

interface AddToPlanProps {
  days: readonly string[]
  onAdd: (item: TripPlanItem) => void
}

/** Stands for the first day of the trip until the user picks a day. The first day itself may change until then. */
const FIRST_DAY = 'first'

function AddToPlan({ days, onAdd }: AddToPlanProps) {
  // Day and time have a draft of their own, apart from the title, which `AddItem` keeps under
  // "plan".
  const { day, time } = useTripDraft('plan:when', {
    day: { stored: FIRST_DAY, exact: true },
    time: { stored: '', exact: true },
  })
  // An empty value is the option "Any day" and valid. `FIRST_DAY` is not among the days, nor is a
  // picked day that the trip no longer covers.
  const isOffered = day.value === '' || days.includes(day.value)
  // Falls back to the first day without changing the draft. If Day 3 was picked and the trip is
  // cut to two days, Day 1 is chosen. If the trip is extended again, the pick counts once more.
  // Without days this is always empty, so the entry is unscheduled.
  const chosen = isOffered ? day.value : (days[0] ?? '')
  const add = (title: string) => {
    // `chosen` is stored, not `day.value`, which may still be the placeholder `FIRST_DAY`. The
    // title arrives trimmed and not empty.
    onAdd({ id: newId('i'), day: chosen, time: time.value, title, notes: '', done: false })
    // The time belongs to one entry and is cleared. The day stays, so that several entries can be
    // added to it in a row.
    time.onChange('')
  }
  return (
    <AddItem part="plan" label="Plan item" placeholder="What's the plan?" onAdd={add}>
      {days.length > 0 && (
        <SelectField
          aria-label="Day"
          options={[
            { id: '', label: 'Any day' },
            ...days.map((id, index) => ({ id, label: dayLabel(id, index) })),
          ]}
          value={chosen}
          onChange={day.onChange}
          className="w-auto max-md:flex-1"
        />
      )}
      <div className="relative">
        <Clock className="pointer-events-none absolute top-2 left-2.5 size-4 text-muted-foreground" />
        <TimeField
          optional
          value={parseTime(time.value)}
          onChange={(minutes) => time.onChange(minutes === null ? '' : formatTime(minutes, false))}
          placeholder="Any time"
          className="w-28 pl-8"
        />
      </div>
    </AddItem>
  )
}
