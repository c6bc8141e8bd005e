/*
 * Shows the top of a note: icon, title, categories, date, creation date and actions. It keeps no
 * state of its own: edits go up through `onPatch` as partial notes and come back in `note`. On
 * mount it also moves the caret into an empty title and hands over the keys typed before the
 * editor was on screen. Leaving the title is left to the parent through `onLeaveTitle`, since the
 * text blocks lie outside this component.
 */
import { Calendar as CalendarSign } from 'lucide-react'
import { useEffect, useEffectEvent, type ReactNode } from 'react'
import { LIMITS } from '../../../../shared/limits.ts'
import { ChoiceField, ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import { DayPicker } from '@/components/ui/fields/DayPicker'
import { IconPicker } from '@/components/ui/icons/IconPicker'
import { WritingField } from '@/components/ui/fields/WritingField'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { ActionsButton } from '@/components/ui/layers/menu'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import type { VocabularyItem } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import type { MenuItems } from '@/lib/menu'
import { useCanEdit } from '@/workspace/focusMode'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import { takeKeys } from '@/lib/input/earlyKeys'
import { isInEdgeLine } from '@/lib/input/caretLine'
import { isComposing } from '@/lib/input/keys'
import type { Note } from '../model'
import { placeCaret } from './blocks/placeCaret'
import { TITLE } from './noteHistory'

interface NoteHeaderProps {
  note: Pick<Note, 'title' | 'icon' | 'tags' | 'date' | 'createdAt'>
  /** The page's categories. */
  tags: readonly VocabularyItem[]
  locked: boolean
  isNew: boolean
  /**
   * Receives only the fields that change, so the caller has to merge them into the note.
   */
  onPatch: (fields: Partial<Note>) => void
  /**
   * Moves the caret from the title into the text. `text` is inserted there: lines typed before the editor was on
   * screen.
   */
  onLeaveTitle: (text?: string) => void
  /**
   * Called from the link below the list of categories, which are edited in the settings of the
   * page.
   */
  onOpenSettings: () => void
  calendarControl: ReactNode
  menuItems: MenuItems
}

export function NoteHeader({
  note,
  tags,
  locked,
  isNew,
  onPatch,
  onLeaveTitle,
  onOpenSettings,
  calendarControl,
  menuItems,
}: NoteHeaderProps) {
  // An effect event sees the current props without being a dependency, so the effect below can run
  // once per mount and still not use outdated values.
  const begin = useEffectEvent(() => {
    // Returns before `takeKeys`, so a note that has a title or is locked neither takes the focus
    // nor uses up the waiting keys.
    if (note.title || locked) return
    placeCaret({ id: TITLE, at: 'end' })
    // The first line is the title and the rest goes into the text: "Sh" and "Mi" give the title
    // "Sh" and the text "Mi". An empty first line leaves the title alone, but later lines are
    // still passed on.
    const [line, ...lines] = takeKeys('note')
    if (line) onPatch({ title: line })
    if (lines.length > 0) onLeaveTitle(lines.join('\n'))
  })
  useEffect(() => begin(), [])

  return (
    <header className="flex min-h-14 flex-wrap items-center gap-x-4 gap-y-1 py-2">
      <div className="flex min-w-48 flex-1 items-center">
        <NoteIcon icon={note.icon} locked={locked} isNew={isNew} onPatch={onPatch} />
        <WritingField
          data-limit={LIMITS.line}
          data-block={TITLE}
          text={note.title}
          readOnly={locked}
          placeholder="Untitled"
          aria-label="Title"
          // Pasted text may have several lines.
          onText={(text) => onPatch({ title: text.replace(/\s*\n\s*/g, ' ') })}
          onKeyDown={(event) => {
            // The arrow key leaves only from the last visual line, because a long title can wrap
            // and the caret must still be able to move down within it.
            const leaves =
              event.key === 'Enter' ||
              (event.key === 'ArrowDown' && isInEdgeLine(event.currentTarget, 'last'))
            // While an input method is composing, Enter confirms the word and must neither leave
            // the title nor be cancelled.
            if (!leaves || isComposing(event)) return
            event.preventDefault()
            // Shift+Enter has been cancelled above but does not leave, so it cannot put a line
            // break into the title.
            if (event.key !== 'Enter' || !event.shiftKey) onLeaveTitle()
          }}
          className="min-w-0 flex-1 font-display text-dialog"
        />
      </div>
      <div className="flex min-w-0 shrink-0 flex-wrap items-center gap-x-3 max-md:-ml-1.5 max-md:w-[calc(100%+6px)] max-md:flex-nowrap">
        {/* The arrow of the field shows only on hover, so the date may overlap the space reserved for it. */}
        <div className="-mr-6 flex max-w-64 min-w-0 pointer-coarse:-mr-2">
          <ChoiceField
            multi
            overflow
            aria-label="Categories"
            options={tags}
            value={note.tags}
            onChange={(chosen) => {
              // The field is not told about the lock, so a choice made on a locked page is dropped
              // here.
              if (!locked) onPatch({ tags: chosen })
            }}
            placeholder="No category"
            empty="No categories on this page yet."
            footer={
              <ManageChoicesLink label="Edit categories in page settings" onOpenSettings={onOpenSettings} />
            }
          />
        </div>
        <NoteDate value={note.date} locked={locked} onChange={(date) => onPatch({ date })} />
        {note.createdAt && (
          <span className="shrink-0 text-small text-muted-foreground max-sm:hidden">
            {`Created ${formatDayDate(note.createdAt)}`}
          </span>
        )}
        <div className="-mr-2 flex items-center gap-0.5 max-md:ml-auto">
          {calendarControl}
          <ActionsButton label="Note actions" items={menuItems} align="end" />
        </div>
      </div>
    </header>
  )
}

/**
 * Lies in the margin, so that the title lines up with the text. Takes up the same space with and without the picker.
 */
function NoteIcon({
  icon,
  locked,
  isNew,
  onPatch,
}: Pick<NoteHeaderProps, 'locked' | 'isNew' | 'onPatch'> & Pick<Note, 'icon'>) {
  // A new note can be given an icon even where `useCanEdit` says no. The lock comes first and
  // rules out both.
  const canEdit = useCanEdit()
  const styles =
    'mr-2.5 grid size-8 shrink-0 place-items-center rounded-control text-soft-foreground md:-ml-10.5'
  const glyph = <PageIcon page={{ icon }} typeIcon={PAGE_ICONS.notes} className="size-5" />
  if (locked || !(canEdit || isNew)) return <span className={styles}>{glyph}</span>
  return (
    <IconPicker page={{ icon }} align="start" onPick={(next) => onPatch({ icon: next })}>
      <button
        type="button"
        aria-label="Change this note’s icon"
        title="Change the icon"
        className={cx(styles, 'focus-ring transition-colors hover:bg-fill-2')}
      >
        {glyph}
      </button>
    </IconPicker>
  )
}

/**
 * A missing date is null in both directions. The picker may report an empty day, which is turned
 * into null before it reaches the note.
 */
interface NoteDateProps {
  value: string | null
  locked: boolean
  onChange: (day: string | null) => void
}

/** The day that the note is about. */
function NoteDate({ value, locked, onChange }: NoteDateProps) {
  // The lock disables the trigger, so the picker cannot be opened and its `onPick` needs no check
  // of its own.
  return (
    <Popover>
      <PopoverTrigger
        disabled={locked}
        className={cx(
          'flex h-8 shrink-0 items-center gap-2 rounded-control px-1.5 text-small focus-ring transition-colors hover:bg-fill-2 disabled:pointer-events-none disabled:opacity-50 data-[state=open]:bg-fill-3',
          !value && 'text-muted-foreground',
        )}
      >
        <CalendarSign className="size-4 text-muted-foreground" />
        {value ? formatDayDate(value) : 'No date'}
      </PopoverTrigger>
      <PopoverContent align="end" className="w-auto p-3">
        <DayPicker value={value} onPick={(day) => onChange(day || null)} />
      </PopoverContent>
    </Popover>
  )
}
