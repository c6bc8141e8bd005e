/*
 * Shows one habit in a side panel and turns each edit into a patch of that habit. The name, note
 * and unit go through `useDraft`, whose `write` functions call `patch`; the icon, schedule,
 * target, category and colour call `patch` directly. Either way the change ends in `onPatch` with
 * the habit's id, and the panel shows the new value when it receives the changed habit. Archiving,
 * deleting and closing are left to the callbacks.
 */
import { Archive, ArchiveRestore } from 'lucide-react'
import {
  GrowingText,
  LineText,
  NotesText,
  PanelField,
  VocabularyField,
} from '@/components/page/panel/panelFields'
import { PanelBoundary } from '@/components/page/panel/PanelBoundary'
import { PanelFrame } from '@/components/page/panel/PanelFrame'
import { useDraft } from '@/components/page/panel/useDraft'
import type { RowsPage } from '@/components/page/useRowsPage'
import { ColorSwatches } from '@/components/ui/fields/ColorSwatches'
import { IconPicker } from '@/components/ui/icons/IconPicker'
import { IconButton } from '@/components/ui/IconButton'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { habits } from './data'
import { HabitHistory } from './details/HabitHistory'
import { ScheduleField } from './details/ScheduleField'
import { Stepper } from './details/Stepper'
import { targetOf, type Habit } from './model'
import { HabitGlyph } from './parts'
import type { HabitsSettings } from './settings'
import { sanitiseTarget } from './sanitiseTarget'

interface HabitDetailPanelProps {
  /** Use `ids.key(habit.id)` as the React key of the panel, so that it stays mounted when the habit's id changes. */
  habit: Habit
  /** The page that the habit belongs to. */
  pageId: string
  /**
   * `HabitPanel` reads only `tags`, the options of the category field.
   */
  settings: HabitsSettings
  today: string
  /**
   * Passed on to the schedule field and the history, which need the same first day of the week.
   */
  weekStartsOn: number
  /**
   * `HabitPanel` hands it to `PanelFrame` and does not read it anywhere else.
   */
  locked?: boolean | undefined
  /** The user is typing the name in the habit's row, so the panel must not take the focus. */
  isNamedInRow?: boolean | undefined
  /**
   * Taken from the page's own type, so a change to the arguments of `patch` there shows up here as
   * a type error.
   */
  onPatch: RowsPage<Habit>['patch']
  /**
   * Called to archive as well as to restore, with nothing but the habit itself to tell the two
   * apart.
   */
  onArchive: (habit: Habit) => void
  onDelete: (habitId: string) => void
  onClose: () => void
}

/** The detail panel of a habit. */
export const HabitDetailPanel = (props: HabitDetailPanelProps) => (
  <PanelBoundary {...props} records={habits} id={props.habit.id}>
    <HabitPanel {...props} />
  </PanelBoundary>
)

/**
 * As a component of its own, it runs its hooks below `PanelBoundary` in the tree. Moved into
 * `HabitDetailPanel`, they would run above it.
 */
function HabitPanel(props: HabitDetailPanelProps) {
  const { habit, pageId, settings, today, weekStartsOn, isNamedInRow = false, onArchive, onDelete } = props
  const { openPageSettings } = usePageSettingsDialog()
  // Takes only the fields that change. Typing a target passes an `undoGroup`, which is wrapped in
  // an options object; the plus and minus buttons pass none, so the last argument is then
  // undefined and each click stands alone.
  const patch = (fields: Partial<Habit>, undoGroup?: object) =>
    props.onPatch(habit.id, fields, undefined, undoGroup && { undoGroup })
  // Each entry pairs the stored text with the function that saves a new one. The results, such as
  // `draft.title`, are spread onto the text fields below, so a new text field of the habit needs
  // an entry here as well as its element.
  const draft = useDraft(habits, pageId, habit.id, {
    title: { stored: habit.title, write: (title) => patch({ title }) },
    notes: { stored: habit.notes, write: (notes) => patch({ notes }), limit: 'text' },
    unit: {
      stored: habit.unit,
      write(text) {
        // Spaces around the unit would show up in labels such as "30 pages". A unit of only spaces
        // becomes empty, and the label then falls back to "30×".
        const unit = text.trim()
        // Compares after trimming: if "pages" is stored and the user adds a space, nothing is
        // patched.
        if (unit !== habit.unit) patch({ unit })
      },
    },
  })
  // Switches the button between archiving and restoring and shows the notice. The fields are
  // rendered either way, so an archived habit has the same ones as an active one.
  const { archived } = habit

  return (
    <PanelFrame
      records={habits}
      locked={props.locked}
      actions={
        <IconButton
          size="sm"
          label={archived ? 'Restore habit' : 'Archive habit'}
          onClick={() => onArchive(habit)}
        >
          {archived ? <ArchiveRestore className="size-4" /> : <Archive className="size-4" />}
        </IconButton>
      }
      onDelete={() => onDelete(habit.id)}
      onClose={props.onClose}
    >
      {archived && (
        <p className="rounded-field bg-fill-2 px-3 py-2 text-small text-soft-foreground">
          This habit is archived. Its history is kept and still counts in the statistics; it is just off the
          tracker.
        </p>
      )}
      <div className="flex items-start gap-2.5">
        <IconPicker
          page={{ icon: { id: habit.icon ?? undefined, color: habit.color } }}
          onPick={(icon) => patch({ icon: icon?.id ?? null, color: icon?.color ?? null })}
        >
          <button
            type="button"
            aria-label="Change this habit's icon and colour"
            title="Icon and colour"
            className="page-tile size-8 focus-ring"
          >
            <HabitGlyph habit={habit} className="size-4.5" />
          </button>
        </IconPicker>
        <GrowingText
          {...draft.title}
          aria-label="Habit name"
          placeholder="What are you doing regularly?"
          autoFocus={!isNamedInRow && (!habit.title || draft.title.autoFocus)}
          className="pt-0.5 font-display text-dialog"
        />
      </div>
      <ScheduleField
        habit={habit}
        weekStartsOn={weekStartsOn}
        onChange={(schedule, undoGroup) => patch({ schedule }, undoGroup)}
      />
      <div className="flex gap-4">
        <PanelField label="Target a day">
          <Stepper
            aria-label="Target a day"
            value={targetOf(habit)}
            max={99}
            sanitise={sanitiseTarget}
            onChange={(target, undoGroup) => patch({ target }, undoGroup)}
          />
        </PanelField>
        <PanelField label="Unit" className="flex-1">
          <LineText {...draft.unit} aria-label="Unit" placeholder="pages, glasses…" />
        </PanelField>
      </div>
      <VocabularyField
        label="Category"
        noun="categories"
        placeholder="No category"
        options={settings.tags}
        value={habit.tags}
        onChange={(tags) => patch({ tags })}
        onOpenSettings={() => void openPageSettings(pageId, 'categories')}
      />
      <PanelField label="Colour">
        <ColorSwatches value={habit.color} onChange={(color) => patch({ color })} className="py-1" />
        <p className="mt-1 text-label text-muted-foreground">
          Colours this habit’s ticks on the tracker. It doesn’t mean anything on its own — it is for telling
          your habits apart across a row of boxes.
        </p>
      </PanelField>
      <PanelField label="Note">
        <NotesText
          {...draft.notes}
          aria-label="Note"
          placeholder="Why this one, or what counts as doing it."
          rows={3}
        />
      </PanelField>
      <HabitHistory habit={habit} today={today} weekStartsOn={weekStartsOn} />
    </PanelFrame>
  )
}
