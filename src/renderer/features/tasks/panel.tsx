import { Check, Trash2 } from 'lucide-react'
import { DayField } from '@/components/page/DayField'
import { edgeless, GrowingText, PanelField, PanelPair } from '@/components/page/panelFields'
import { PanelFrame, usePanelLocked } from '@/components/page/PanelFrame'
import { useDraft } from '@/components/page/useDraft'
import { Button } from '@/components/ui/Button'
import { ChoiceField, ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import { writeOnLeaving } from '@/components/ui/fields/writeOnLeaving'
import { IconButton } from '@/components/ui/IconButton'
import { NoteLink } from '@/features/links/NoteLink'
import { cx } from '@/lib/cx'
import { canonicalStatus, STATUSES } from '@/lib/statuses'
import { useRowIds } from '@/workspace/records/hooks'
import type { CalendarLink } from '@/workspace/records/types'
import { tasks } from './data'
import { ProgressField } from './details/ProgressField'
import { Relations } from './details/Relations'
import { Subtasks } from './details/Subtasks'
import { TaskCalendarField } from './details/TaskCalendarField'
import { TaskGoalField } from './details/TaskGoalField'
import { TaskRemindersField } from './details/TaskRemindersField'
import { TaskRepeatField } from './details/TaskRepeatField'
import { formatEffort, parseEffort } from './effort'
import { PRIORITIES, priorityMeta, withProgress, type Task } from './model'
import { tagMeta, type TaskSettings } from './settings'

interface TaskDetailPanelProps {
  /** Give the panel `ids.key(task.id)` as its key: it belongs to one task, whatever id that has. */
  task: Task
  /** The tasks page that holds the task. */
  pageId: string
  settings: TaskSettings
  locked?: boolean | undefined
  onPatch: (taskId: string, fields: Partial<Task>) => void
  /** Without it the panel offers no calendar. */
  onCalendar?: ((link: CalendarLink | null) => void) | undefined
  onDelete: (taskId: string) => void
  onClose: () => void
  onOpenSettings: () => void
}

/** Every field of one task. What it changes, its owner writes. */
export function TaskDetailPanel(props: TaskDetailPanelProps) {
  const { task, pageId, settings, onCalendar, onDelete, onClose, onOpenSettings } = props
  const locked = usePanelLocked(props.locked)
  const patch = (fields: Partial<Task>) => props.onPatch(task.id, fields)
  const stored = {
    title: task.title,
    notes: task.notes,
    effort: formatEffort(task.effortMinutes, settings.hoursPerDay),
    newSubtask: '',
  }
  const [texts, type] = useDraft('tasks', task.id, useRowIds(tasks, pageId), stored)
  /** A field that comes back with a draft has the focus again, so that leaving it writes the text. */
  const isDraft = (field: keyof typeof stored) => texts[field] !== stored[field]

  const commit = (field: 'title' | 'notes') => {
    type({ [field]: undefined })
    if (texts[field] !== task[field]) patch({ [field]: texts[field] })
  }
  const commitEffort = () => {
    const effortMinutes = parseEffort(texts.effort, settings.hoursPerDay)
    type({ effort: undefined })
    if (effortMinutes !== task.effortMinutes) patch({ effortMinutes })
  }

  return (
    <PanelFrame
      name="tasks"
      title="Task details"
      locked={props.locked}
      actions={
        <IconButton size="sm" danger label="Delete task" onClick={() => onDelete(task.id)}>
          <Trash2 className="size-4" />
        </IconButton>
      }
      onClose={onClose}
    >
      <GrowingText
        data-draft
        aria-label="Task name"
        placeholder="Untitled task"
        autoFocus={!task.title || isDraft('title')}
        value={texts.title}
        onChange={(title) => type({ title })}
        onCommit={() => commit('title')}
        className="font-display text-dialog"
      />
      <PanelPair>
        <PanelField label="Status">
          <ChoiceField
            aria-label="Status"
            className={edgeless}
            options={STATUSES}
            value={canonicalStatus(task.status)}
            onChange={(id) => patch({ status: canonicalStatus(id) })}
          />
        </PanelField>
        <PanelField label="Priority">
          <ChoiceField
            aria-label="Priority"
            className={edgeless}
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
          <input
            data-draft
            autoFocus={isDraft('effort')}
            value={texts.effort}
            aria-label="Estimated effort"
            placeholder="Unestimated"
            onChange={(event) => type({ effort: event.target.value })}
            {...writeOnLeaving(commitEffort)}
            className={cx(
              edgeless,
              'rounded-control bg-transparent px-1.5 pb-0.5 tabular-nums focus-ring-field transition placeholder:text-small hover:bg-fill-2 hover:inset-ring hover:inset-ring-border',
            )}
          />
        </PanelField>
      </PanelPair>
      <PanelField label="Tags">
        <ChoiceField
          multi
          aria-label="Tags"
          className={cx(edgeless, 'h-auto py-0.5')}
          options={settings.tags}
          resolve={(id) => tagMeta(settings.tags, id)}
          value={task.tags}
          onChange={(tags) => patch({ tags })}
          placeholder="No tags"
          empty="No tags on this page yet."
          onClear={task.tags.length > 0 ? () => patch({ tags: [] }) : undefined}
          footer={<ManageChoicesLink onOpenSettings={onOpenSettings} />}
        />
      </PanelField>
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
      <Subtasks
        subtasks={task.subtasks}
        value={texts.newSubtask}
        onValue={(newSubtask) => type({ newSubtask })}
        onChange={(subtasks) => patch({ subtasks })}
      />
      <PanelField label="Notes">
        <GrowingText
          data-draft
          aria-label="Notes"
          placeholder="Anything worth remembering about this task"
          autoFocus={isDraft('notes')}
          lines
          rows={4}
          value={texts.notes}
          onChange={(notes) => type({ notes })}
          onCommit={() => commit('notes')}
          className="rounded-field border border-border-strong px-[11px] py-2 text-small focus-ring-field"
        />
        <div className="mt-1">
          <NoteLink value={task.noteLink} locked={locked} onChange={(noteLink) => patch({ noteLink })} />
        </div>
      </PanelField>
      <Relations task={task} />
    </PanelFrame>
  )
}
