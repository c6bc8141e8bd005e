/*
 * Defines the calendar's sections of the page settings: calendars, grid, new events and safety,
 * with a reset at the end. Each section gets the page and reads its settings with
 * `useCalendarSettings`, so all of them work on the same stored settings. A change is passed to
 * `update` as soon as a control reports it. The constants between the components are the rows and
 * choices that the controls show.
 */
import { CalendarDays, LayoutGrid, Plus, ShieldCheck } from 'lucide-react'
import { resetSection } from '@/components/page/settings/commonSections'
import { SwitchRows } from '@/components/page/settings/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settings/settingsSection'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { ChoiceRow, HourSelect, Row, Section } from '@/components/ui/settings/settingsForm'
import { VocabularyEditor } from '@/components/ui/settings/VocabularyEditor'
import { REMINDER_OPTIONS } from './model'
import {
  CALENDAR_COLORS,
  calendarId,
  DENSITIES,
  useCalendarSettings,
  VIEWS,
  replaceCalendars,
  type CalendarSettings,
} from './settings'

/**
 * The editor hands over the whole new list. It goes through `replaceCalendars` and isn't stored
 * directly, as a deletion also affects the former calendars, the hidden ones and the default for
 * new events. `makeId` looks among the former calendars first: after Work is deleted, a new
 * calendar called Work gets the id work again, and the events that still carry this id belong to
 * it.
 */
function CalendarsSection({ page }: PageSectionProps) {
  const { settings, update } = useCalendarSettings(page.id)
  return (
    <Section description="Streams an event can belong to. Deleting one keeps the events filed under it — they turn grey, and re-adding a calendar with the same name brings them back.">
      <VocabularyEditor
        items={settings.calendars}
        onChange={(calendars) => update((now) => replaceCalendars(now, calendars))}
        colors={CALENDAR_COLORS}
        makeId={(label) => calendarId(label, settings)}
        noun="calendar"
        emptyHint="With no calendars, every event renders grey and uncategorised."
      />
    </Section>
  )
}

/**
 * Each `id` in these lists is the key of an on/off setting, so it has to match the name in
 * `CalendarSettings`. `as const` keeps it a literal type and not just a string.
 */
const WEEKENDS = [
  { id: 'showWeekends', label: 'Show weekends', hint: 'Off gives the week view five columns.' },
] as const
const NOW_LINE = [
  {
    id: 'showNowLine',
    label: 'Current-time line',
    hint: 'Drawn in the day view only — in a week it sits inside one of seven columns at a height the eye reads against all of them.',
  },
] as const
const CONFIRM = [
  {
    id: 'confirmDelete',
    label: 'Confirm before deleting',
    hint: 'Deleting is undoable, but undo lives in a menu you have to already know about.',
  },
] as const

/**
 * The two hour fields limit each other, so that the working day is at least 60 minutes long. With
 * the default day from 480 to 1080, the start may go up to 1020 and the end down to 540.
 */
function GridSection({ page }: PageSectionProps) {
  const { settings, update } = useCalendarSettings(page.id)
  const { dayStart, dayEnd } = settings
  return (
    <Section description="How the day and week views are drawn. None of this changes your events.">
      <SwitchRows settings={settings} update={update} rows={WEEKENDS} />
      <ChoiceRow
        label="Density"
        hint="How tall an hour is."
        options={DENSITIES}
        value={settings.density}
        onChange={(density) => update({ density })}
      />
      <Row label="Working hours" hint="Where the grid scrolls to when it opens. Hours outside are shaded.">
        <div className="flex items-center gap-2">
          <HourSelect
            aria-label="Start of the working day"
            value={dayStart}
            max={dayEnd - 60}
            onChange={(minutes) => update({ dayStart: minutes })}
          />
          to
          <HourSelect
            aria-label="End of the working day"
            value={dayEnd}
            min={dayStart + 60}
            onChange={(minutes) => update({ dayEnd: minutes })}
          />
        </div>
      </Row>
      <SwitchRows settings={settings} update={update} rows={NOW_LINE} />
    </Section>
  )
}

/**
 * The ids are lengths in minutes and are stored as `durationMin` without conversion.
 */
const LENGTHS = [
  { id: 15, label: '15m' },
  { id: 30, label: '30m' },
  { id: 60, label: '1h' },
  { id: 90, label: '1h 30m' },
] as const

/**
 * Stands for an empty list of reminders in the row of choices. It can't be 0, because 0 is a real
 * choice, a reminder at the time of the event. It isn't stored: `NewEventsSection` turns it into
 * an empty list.
 */
const NO_REMINDER = -1
/**
 * Only options of up to an hour are offered here. The labels are always in minutes, so 10 becomes
 * "10m" and 60 becomes "60m".
 */
const REMINDERS = [
  { id: NO_REMINDER, label: 'None' },
  ...REMINDER_OPTIONS.filter((minutes) => minutes <= 60).map((minutes) => ({
    id: minutes,
    label: minutes === 0 ? 'At the time' : `${minutes}m`,
  })),
]

/**
 * Edits the values a new event starts with. The row for reminders shows only the first one in the
 * list, and a choice there replaces the whole list: 10 gives [10] and "None" gives []. The opening
 * view is stored beside `defaults` and not in it, so it is written with `update` directly.
 */
function NewEventsSection({ page }: PageSectionProps) {
  const { settings, update } = useCalendarSettings(page.id)
  const { defaults, calendars, defaultView } = settings
  // `defaults` is written as one object, so the fields that don't change have to be copied. A new
  // length of 30 keeps the calendar and the reminders.
  const write = (patch: Partial<CalendarSettings['defaults']>) =>
    update({ defaults: { ...defaults, ...patch } })
  return (
    <Section description="What an event starts as.">
      <Row label="Calendar">
        <div className="w-48 max-w-full">
          <ChoiceField
            aria-label="Calendar"
            options={calendars}
            value={defaults.calendarId}
            onChange={(id) => write({ calendarId: id })}
            placeholder="Pick a calendar"
            empty="No calendars yet."
          />
        </div>
      </Row>
      <ChoiceRow
        label="Length"
        hint="Used when you click rather than drag."
        options={LENGTHS}
        value={defaults.durationMin}
        onChange={(durationMin) => write({ durationMin })}
      />
      <ChoiceRow
        label="Opening view"
        hint="What a NEW tab on this page shows. The live view follows each tab, not this."
        options={VIEWS}
        value={defaultView}
        onChange={(view) => update({ defaultView: view })}
      />
      <ChoiceRow
        label="Reminder"
        hint="What a new event is reminded about. You can add more, or take it off, on the event itself."
        options={REMINDERS}
        value={defaults.reminders[0] ?? NO_REMINDER}
        onChange={(minutes) => write({ reminders: minutes === NO_REMINDER ? [] : [minutes] })}
      />
    </Section>
  )
}

/**
 * The result of the hook is spread into `SwitchRows`, which gets `settings` and `update` from it.
 */
function SafetySection({ page }: PageSectionProps) {
  return (
    <Section>
      <SwitchRows {...useCalendarSettings(page.id)} rows={CONFIRM} />
    </Section>
  )
}

/**
 * The reset section is given the hook itself and not its result, because hooks may only be called
 * while a component renders.
 */
export const CALENDAR_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  { id: 'calendars', label: 'Calendars', icon: CalendarDays, Component: CalendarsSection },
  { id: 'grid', label: 'The grid', icon: LayoutGrid, Component: GridSection },
  { id: 'defaults', label: 'New events', icon: Plus, Component: NewEventsSection },
  { id: 'safety', label: 'Safety', icon: ShieldCheck, Component: SafetySection },
  resetSection(
    useCalendarSettings,
    'This puts every setting on this page back to its default — the calendars and their colours, the grid, and the defaults a new event starts with. Your events are not touched.',
  ),
]
