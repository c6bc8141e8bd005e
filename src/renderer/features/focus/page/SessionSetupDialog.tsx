/*
 * Shows the form that prepares a focus session and hands the result to onStart; it creates no
 * session itself. The parent owns whether the dialog is open and supplies the seed, while
 * SetupForm keeps its own copies of plan, title and link until Start is pressed. Cancelling
 * discards those copies. LIMITS here comes from the shared limits and is not the constant of the
 * same name in the focus model.
 */
import { Link2, Play, X } from 'lucide-react'
import { useState } from 'react'
import { LIMITS } from '../../../../shared/limits.ts'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { IconButton } from '@/components/ui/IconButton'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { TASK_KINDS } from '@/features/links/kinds'
import { TargetPicker } from '@/features/links/TargetPicker'
import { titleOf, type Task } from '@/features/tasks/model'
import type { FocusPlan, SessionStart } from '../model'
import { NewSessionCard } from '../parts'

interface TaskLink {
  pageId: string
  pageName: string
  /**
   * The form needs no more of the task than its id, which goes into the session, and its title,
   * which is displayed.
   */
  task: Pick<Task, 'id' | 'title'>
}

/** The initial values of the form. */
export interface SessionSeed {
  plan: FocusPlan
  title?: string | undefined
  link?: TaskLink | undefined
}

interface SessionSetupDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  seed: SessionSeed
  onStart: (start: SessionStart) => void
}

/** Lets the user set up a session: its title, its task and its plan. */
export function SessionSetupDialog({ open, onOpenChange, ...form }: SessionSetupDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Start a session</DialogTitle>
          <DialogDescription>Name it, point it at a task, and set the shape of the block.</DialogDescription>
        </DialogHeader>
        <SetupForm {...form} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

interface SetupFormProps extends Pick<SessionSetupDialogProps, 'seed' | 'onStart'> {
  onClose: () => void
}

/** A component of its own, so that its state is new every time the dialog opens. */
function SetupForm({ seed, onStart, onClose }: SetupFormProps) {
  // The seed is read on the first render only. A seed that changes while the form is mounted does
  // not overwrite what the user has entered.
  const [plan, setPlan] = useState(seed.plan)
  const [title, setTitle] = useState(seed.title ?? '')
  const [link, setLink] = useState(seed.link)
  // Closing first loses nothing, since the values passed to onStart were captured by this render.
  // Without a link both task ids are undefined, which newSession turns into null. A title of
  // spaces becomes empty, and describeSession then names the session by its plan.
  const start = () => {
    onClose()
    onStart({ plan, title: title.trim(), taskId: link?.task.id, taskPageId: link?.pageId })
  }
  return (
    <>
      <label className="mb-3 block">
        <span className="mb-1 block text-label text-muted-foreground">What are you working on?</span>
        <Input
          autoFocus
          data-limit={LIMITS.line}
          placeholder="Optional"
          value={title}
          onChange={({ target }) => setTitle(target.value)}
        />
      </label>
      <p className="mb-1 text-label text-muted-foreground">Linked task</p>
      <TaskLinkField link={link} onChange={setLink} />
      <p className="mt-1 mb-4 text-label text-muted-foreground">
        Time from this session is added to the task when it ends.
      </p>
      <NewSessionCard
        plan={plan}
        onChange={(change) => setPlan((now) => ({ ...now, ...change }))}
        actions={false}
        className="border-dashed border-border-strong bg-transparent shadow-none"
      />
      <DialogFooter>
        <Button variant="secondary" size="sm" onClick={onClose}>
          Cancel
        </Button>
        <Button size="sm" onClick={start}>
          <Play />
          Start
        </Button>
      </DialogFooter>
    </>
  )
}

interface TaskLinkFieldProps {
  link: TaskLink | undefined
  onChange: (link: TaskLink | undefined) => void
}

/**
 * Holds no state of its own: the link in SetupForm decides between showing the linked task with a
 * remove button and offering the picker. Removing reports undefined, which brings the picker back.
 */
function TaskLinkField({ link, onChange }: TaskLinkFieldProps) {
  if (link) {
    return (
      <div className="flex min-h-9 items-center gap-2 rounded-field border border-border pr-1 pl-3">
        <Link2 className="size-4 shrink-0 text-muted-foreground" />
        <span className="line-clamp-2 leading-4">{titleOf(link.task)}</span>
        <span className="min-w-12 flex-1 shrink-3 truncate text-muted-foreground">{link.pageName}</span>
        <IconButton size="sm" label="Remove the linked task" onClick={() => onChange(undefined)}>
          <X className="size-3.5" />
        </IconButton>
      </div>
    )
  }
  // A pick that comes without a row is ignored, because a link needs the task's id and title. A
  // valid pick sets the link, so the branch above replaces the whole popover and no separate step
  // has to close it.
  return (
    <Popover>
      <PopoverTrigger asChild>
        <Button variant="secondary">
          <Link2 />
          Link a task
        </Button>
      </PopoverTrigger>
      <PopoverContent align="start" className="w-72 p-2">
        <TargetPicker
          kinds={TASK_KINDS}
          onPick={({ pageId, pageName, row }) => row && onChange({ pageId, pageName, task: row })}
        />
      </PopoverContent>
    </Popover>
  )
}
