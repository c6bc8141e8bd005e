/*
 * Renders the panel in which one task is viewed and edited. The task comes in through props and
 * changes leave as partial tasks: choices, toggles and lists patch directly, while title, notes,
 * effort and the text of a new subtask pass through one shared draft first. The small `patch`
 * helper adds the task's id and hands the fields to `onPatch`. The panel keeps no copy of the
 * task, so a changed choice shows once the caller passes the updated task back in.
 */
import { Check } from 'lucide-react'
import { DayField } from '@/components/page/panel/DayField'
import {
  GrowingText,
  LineText,
  NotesText,
  PanelField,
  PanelPair,
  VocabularyField,
  borderlessStyles,
} from '@/components/page/panel/panelFields'
import { PanelBoundary } from '@/components/page/panel/PanelBoundary'
import { PanelFrame, usePanelLocked } from '@/components/page/panel/PanelFrame'
import { PanelLines } from '@/components/page/panel/PanelLines'
import { useDraft } from '@/components/page/panel/useDraft'
import { Button } from '@/components/ui/Button'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { NoteLink } from '@/features/links/NoteLink'
import { cx } from '@/lib/cx'
import { canonicalStatus, STATUSES } from '@/lib/statuses'
import type { CalendarLink } from '@/workspace/records/types'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { tasks } from './data'
import { ProgressField } from './details/ProgressField'
import { Relations } from './details/Relations'
import { TaskCalendarField } from './details/TaskCalendarField'
import { TaskGoalField } from './details/TaskGoalField'
import { TaskRemindersField } from './details/TaskRemindersField'
import { TaskRepeatField } from './details/TaskRepeatField'
import { formatEffort, parseEffort } from './effort'
import { emptySubtask, PRIORITIES, priorityMeta, withProgress, type Task } from './model'
import type { TaskSettings } from './settings'

/**
 * The caller owns the task and its storage. The panel reports edits and requests through these
 * callbacks and changes nothing in `task` itself.
 */
interface TaskDetailPanelProps {
  /** Use `ids.key(task.id)` as the React key of the panel, so that it stays mounted when the task's id changes. */
  task: Task
  /** The page that the task belongs to. */
  pageId: string
  /**
   * Supplies the tags on offer and the hours per day with which effort is read and written.
   */
  settings: TaskSettings
  /**
   * The frame receives this value as it is, while the goal, calendar and note link fields receive
   * the result of `usePanelLocked`.
   */
  locked?: boolean | undefined
  /**
   * `fields` holds just the changed properties. Lists such as `tags`, `reminders` and `subtasks`
   * arrive complete, so they replace the stored list and must not be appended to it.
   */
  onPatch: (taskId: string, fields: Partial<Task>) => void
  /** Without this callback, the panel has no calendar field. */
  onCalendar?: ((link: CalendarLink | null) => void) | undefined
  onDelete: (taskId: string) => void
  onClose: () => void
}

/** The detail panel of a task. */
export const TaskDetailPanel = (props: TaskDetailPanelProps) => (
  <PanelBoundary {...props} records={tasks} id={props.task.id}>
    <TaskPanel {...props} />
  </PanelBoundary>
)

/**
 * Separate from the exported component so that its hooks run below `PanelBoundary` and not next to
 * it.
 */
function TaskPanel(props: TaskDetailPanelProps) {
  const { task, pageId, settings, onCalendar, onDelete, onClose } = props
  const { openPageSettings } = usePageSettingsDialog()
  const locked = usePanelLocked(props.locked)
  // Rebuilt on each render, so an edit goes to the id that the task had in the latest render, even
  // after that id has changed.
  const patch = (fields: Partial<Task>) => props.onPatch(task.id, fields)
  // The drafts belong to this page and task. `effort` is drafted as text although the task stores
  // minutes, so its stored text also depends on `hoursPerDay`. `newSubtask` has no `write`: its
  // text is no property of the task until `PanelLines` turns it into a line.
  const draft = useDraft(tasks, pageId, task.id, {
    title: { stored: task.title, write: (title) => patch({ title }) },
    notes: { stored: task.notes, write: (notes) => patch({ notes }), limit: 'text' },
    effort: {
      stored: formatEffort(task.effortMinutes, settings.hoursPerDay),
      number: true,
      write(text) {
        const effortMinutes = parseEffort(text, settings.hoursPerDay)
        // Compares minutes and not text, so another spelling of the same duration sends no patch.
        // The same holds if the effort was null and still is.
        if (effortMinutes !== task.effortMinutes) patch({ effortMinutes })
      },
    },
    newSubtask: { stored: '' },
  })

  // Ids from the choice fields pass through `canonicalStatus` and `priorityMeta` before they are
  // stored; an unknown priority becomes medium, both when shown and when written. A task without a
  // title takes the focus in its name field, so that a new one can be named at once. Subtask edits
  // arrive as a function that is applied to the current list, and its whole result is patched.
  // Progress goes through `withProgress`, so clearing it stores null and the computed value
  // returns.
  return (
    <PanelFrame records={tasks} locked={props.locked} onDelete={() => onDelete(task.id)} onClose={onClose}>
      <GrowingText
        {...draft.title}
        aria-label="Task name"
        placeholder="Untitled task"
        autoFocus={!task.title || draft.title.autoFocus}
        className="font-display text-dialog"
      />
      <PanelPair>
        <PanelField label="Status">
          <ChoiceField
            aria-label="Status"
            className={borderlessStyles}
            options={STATUSES}
            value={task.status}
            onChange={(id) => patch({ status: canonicalStatus(id) })}
          />
        </PanelField>
        <PanelField label="Priority">
          <ChoiceField
            aria-label="Priority"
            className={borderlessStyles}
            options={PRIORITIES}
            value={priorityMeta(task.priority).id}
            onChange={(id) => patch({ priority: priorityMeta(id).id })}
          />
        </PanelField>
      </PanelPair>
      <PanelPair>
        <PanelField label="Due">
          <DayField label="Due date" value={task.dueDate} onChange={(dueDate) => patch({ dueDate })} />
        </PanelField>
        <PanelField label="Effort" hint="3d, 4h">
          <LineText {...draft.effort} aria-label="Estimated effort" placeholder="Unestimated" />
        </PanelField>
      </PanelPair>
      <VocabularyField
        label="Tags"
        noun="tags"
        placeholder="No tags"
        options={settings.tags}
        value={task.tags}
        onChange={(tags) => patch({ tags })}
        onOpenSettings={() => void openPageSettings(pageId, 'tags')}
      />
      <TaskRemindersField
        reminders={task.reminders}
        task={task}
        onChange={(reminders) => patch({ reminders })}
      />
      <TaskRepeatField task={task} onPatch={patch} />
      <TaskGoalField task={task} locked={locked} onPatch={patch} />
      <div className="flex flex-wrap gap-2 *:max-w-full *:flex-auto">
        {onCalendar && (
          <TaskCalendarField task={task} pageId={pageId} locked={locked} onChange={onCalendar} />
        )}
        <Button
          variant="secondary"
          size="sm"
          aria-pressed={task.needsFocus}
          onClick={() => patch({ needsFocus: !task.needsFocus })}
          className={cx(
            'min-w-0 gap-1.5 px-1.5',
            task.needsFocus &&
              'border-active-edge bg-active-fill text-primary-strong shadow-none hover:bg-active-fill',
          )}
        >
          {task.needsFocus && <Check />}
          <span className="truncate">{task.needsFocus ? 'On the Focus page' : 'Send to the Focus page'}</span>
        </Button>
      </div>
      <ProgressField task={task} onChange={(percent) => patch(withProgress(percent))} />
      <PanelLines
        noun="subtask"
        lines={task.subtasks}
        createLine={emptySubtask}
        value={draft.newSubtask.value}
        onValue={draft.newSubtask.onChange}
        onChange={(change) => patch({ subtasks: change(task.subtasks) })}
      />
      <PanelField label="Notes">
        <NotesText
          {...draft.notes}
          aria-label="Notes"
          placeholder="Anything worth remembering about this task"
          rows={4}
        />
        <div className="mt-1">
          <NoteLink value={task.noteLink} locked={locked} onChange={(noteLink) => patch({ noteLink })} />
        </div>
      </PanelField>
      <Relations task={task} />
    </PanelFrame>
  )
}
