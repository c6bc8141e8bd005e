/*
 * Shows the app's controls for choosing a value, in three columns: choices, days with times and
 * money, and icons with ratings and avatars. Each column keeps its values in its own local state,
 * and nothing is stored beyond it, so mounting again restores the starting values. Within a
 * column, several controls often share one value, so that their variants can be compared while it
 * changes.
 */
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { Calendar } from '@/components/ui/fields/Calendar'
import { ChoiceField, ChoicePopover, ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import { DateField } from '@/components/ui/fields/DateField'
import { MoneyInput } from '@/components/ui/fields/MoneyInput'
import { IconPicker } from '@/components/ui/icons/IconPicker'
import { iconColorStyle, PageIcon } from '@/components/ui/icons/PageIcon'
import { Pill } from '@/components/ui/Pill'
import { Rating } from '@/components/ui/fields/Rating'
import { TimeField } from '@/components/ui/fields/TimeField'
import { AvatarChooser, UserAvatar } from '@/components/ui/UserAvatar'
import { addDays } from '@/lib/dates'
import { USD, type Minor } from '@/lib/money'
import { useToday } from '@/lib/useToday'
import { PAGE_ICONS, TasksIcon } from '@/workspace/pageGlyphs'
import type { IconRef } from '@/workspace/types'
import { Specimen } from './Specimen'

/**
 * Fields and pills refer to a tag by `id`, so the starting values in `Choices` have to use these
 * ids, apart from the one that is unknown on purpose.
 */
const TAGS = [
  { id: 'writing', label: 'Writing', color: 'pink' },
  { id: 'client', label: 'Client', color: 'blue' },
  { id: 'studio', label: 'Studio', color: 'violet' },
  { id: 'admin', label: 'Admin', color: 'grey' },
]

/**
 * Holds no state itself, so a change in one column does not render the other two.
 */
export function Choosers() {
  return (
    <div className="grid grid-cols-3 gap-x-[34px] gap-y-8">
      <Choices />
      <DaysAndTimes />
      <Icons />
    </div>
  )
}

/**
 * Both multiple fields are bound to `tags`, so a pick in one shows up in the other, once wrapping
 * and once on a narrow line. The single field and the popover share `status` in the same way. The
 * pill has no state: it looks up its colour and label by id on each render, so after picking
 * “client” it reads “Client” in blue.
 */
function Choices() {
  // “an-old-tag” is not among the options. It shows how the fields treat a value whose option is
  // gone.
  const [tags, setTags] = useState(['writing', 'client', 'an-old-tag'])
  const [status, setStatus] = useState('studio')
  return (
    <Specimen title="Choice fields: wrapping, with a counter, single, empty">
      <ChoiceField
        multi
        aria-label="Tags"
        value={tags}
        options={TAGS}
        onChange={setTags}
        onClear={() => setTags([])}
        footer={<ManageChoicesLink onOpenSettings={() => undefined} />}
      />
      <div className="flex w-52 items-center gap-2">
        <ChoiceField
          multi
          overflow
          aria-label="Tags on a line"
          value={tags}
          options={TAGS}
          onChange={setTags}
        />
        <span className="shrink-0 text-label text-muted-foreground">beside</span>
      </div>
      <ChoiceField aria-label="Status" value={status} options={TAGS} onChange={setStatus} />
      <ChoiceField aria-label="Nothing" value={null} options={[]} onChange={setStatus} empty="No tags yet." />
      <div>
        <ChoicePopover options={TAGS} value={status} onChange={setStatus} align="start">
          <Pill color={TAGS.find(({ id }) => id === status)?.color}>
            {TAGS.find(({ id }) => id === status)?.label}
          </Pill>
        </ChoicePopover>
      </div>
    </Specimen>
  )
}

function DaysAndTimes() {
  const today = useToday()
  // The starting value is only used on the first render. If `today` changes while this is open,
  // the marked days of the calendar move along, but the selected day stays.
  const [day, setDay] = useState(addDays(today, 2))
  const [time, setTime] = useState<number | null>(600)
  // The end field gets the start as its `from`, but the two are separate states: moving the start
  // from 600 to 700 leaves the end at 690. Unlike `day`, the times and the amount may be null,
  // which means that nothing is set.
  const [end, setEnd] = useState<number | null>(690)
  const [amount, setAmount] = useState<Minor | null>(123450)
  return (
    <Specimen title="Days, times and money">
      <div className="flex flex-wrap gap-2">
        <DateField aria-label="Day" value={day} onChange={setDay} className="w-36" />
        <TimeField aria-label="Start" value={time} onChange={setTime} />
        <TimeField aria-label="End" value={end} from={time} onChange={setEnd} optional placeholder="Open" />
        <MoneyInput aria-label="Amount" value={amount} currency={USD} onChange={setAmount} className="w-32" />
      </div>
      <div className="self-start rounded-card border border-border bg-card p-3">
        <Calendar
          value={day}
          onSelect={setDay}
          marked={new Set([today, addDays(today, 3), addDays(today, 4)])}
        />
      </div>
    </Specimen>
  )
}

/**
 * The picked icon feeds the tile's colour, the glyph and the picker, so all three change together.
 * The page passed to them is only an object with an `icon`, as no real page is needed.
 */
function Icons() {
  // May become null. Then there is no colour to read, hence the optional access below, and
  // `TasksIcon` is there as the icon of the page type.
  const [icon, setIcon] = useState<IconRef | null>({ id: 'lucide:Rocket', color: 'violet' })
  // Drives the chooser and the large avatar. The small one is fixed to null, so the look without
  // an avatar stays visible whatever is picked.
  const [avatar, setAvatar] = useState<string | null>('peaks')
  // The first rating sets this value. The second has no `onChange`, so it follows the first but
  // cannot change it.
  const [stars, setStars] = useState<number | null>(3)
  return (
    <div className="flex flex-col gap-6">
      <Specimen title="Page-type glyphs" className="flex-row flex-wrap gap-4 text-muted-foreground">
        {Object.entries(PAGE_ICONS).map(([id, Glyph]) => (
          <Glyph key={id} aria-hidden className="size-5" />
        ))}
      </Specimen>
      <Specimen title="Page icon and its picker" className="flex-row items-center">
        <span className="page-tile size-10" style={{ color: iconColorStyle(icon?.color) }}>
          <PageIcon page={{ icon }} typeIcon={TasksIcon} className="size-5.5" />
        </span>
        <IconPicker page={{ icon }} onPick={setIcon}>
          <Button variant="secondary" size="sm">
            Change icon
          </Button>
        </IconPicker>
      </Specimen>
      <Specimen title="Rating, to give and given" className="flex-row items-center gap-4">
        <Rating value={stars} onChange={setStars} />
        <Rating value={stars} />
      </Specimen>
      <Specimen title="Avatars">
        <AvatarChooser value={avatar} initial="N" onChange={setAvatar} />
        <div className="flex items-center gap-3">
          <UserAvatar avatar={avatar} initial="N" className="size-12" textClassName="text-section" />
          <UserAvatar avatar={null} initial="N" className="size-6" textClassName="text-tiny" />
        </div>
      </Specimen>
    </div>
  )
}
