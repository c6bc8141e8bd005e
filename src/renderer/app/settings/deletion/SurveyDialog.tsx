/*
 * Shows the dialog that asks three optional questions and then, on a last page, whether the
 * account should really be deleted. It holds no state of its own: the step, the answers, the error
 * and the busy flag come in as props, and each click or keystroke goes back out through a
 * callback. A click on Next, Back or the skip link asks for another step, and the parent's new
 * value of `step` decides what is rendered. Answers can therefore outlive the step on which they
 * were given.
 */
import { Heart } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { fieldStyles, Input } from '@/components/ui/fields/Input'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import { cx } from '@/lib/cx'
import { Chip } from './Chip'
import { DeletionError } from './DeletionError'
import {
  DISLIKED,
  OTHER,
  REASONS,
  REPLACEMENTS,
  SURVEY,
  toggleIn,
  type Answers,
  type Question,
} from './survey'

/**
 * The survey's questions plus the closing page, which is not in `SURVEY` and so counts neither in
 * "Question 1 of 3" nor as a target of Back.
 */
export type Step = Question | 'goodbye'

interface SurveyDialogProps {
  open: boolean
  step: Step
  onStep: (step: Step) => void
  answers: Answers
  /**
   * Gets only the field that has changed, such as `{ detail: 'Bye' }`. The receiver has to merge
   * it into the other answers, or these would be lost.
   */
  onAnswers: (change: Partial<Answers>) => void
  error: string | null
  /** The account is being deleted. The dialog stays open, since it shows whether that has failed. */
  busy: boolean
  onCancel: () => void
  onDelete: () => void
}

export function SurveyDialog(props: SurveyDialogProps) {
  // While `busy` is true, a request to close the dialog is dropped, so its error can still be seen
  // if the deletion fails. At other times any such request counts as a cancel. The `key` on the
  // question makes React build a new subtree for each step, so focus and other DOM state do not
  // carry over from one question to the next.
  const { open, step, onStep, busy, onCancel } = props
  return (
    <Dialog open={open} onOpenChange={() => !busy && onCancel()}>
      <DialogContent className="md:max-w-md">
        {step === 'goodbye' ? (
          <Goodbye {...props} />
        ) : (
          <Questions key={step} {...props} question={step} onStep={onStep} />
        )}
      </DialogContent>
    </Dialog>
  )
}

/**
 * Typed as a full record, so a question added to `SURVEY` does not compile until it has texts
 * here. Its answer controls have to be added in `Questions` by hand, since nothing checks that.
 */
const TEXTS: Record<Question, { title: string; description: string }> = {
  reasons: { title: 'Why are you leaving?', description: 'Pick as many as you like.' },
  disliked: {
    title: 'Was there anything you didn’t like?',
    description: 'Pick any parts of Nuvra that let you down.',
  },
  replacement: {
    title: 'What will you use instead?',
    description: 'It helps us understand what matters to you.',
  },
}

function Questions({ question, onStep, ...props }: SurveyDialogProps & { question: Question }) {
  // Both neighbours come from the position in `SURVEY`. For 'reasons' the index is 0, `SURVEY[-1]`
  // is undefined and there is no Back button. For 'replacement' it is 2, `SURVEY[3]` is undefined
  // and Next falls back to 'goodbye'. Next needs no answer, since every question may be left
  // empty.
  const index = SURVEY.indexOf(question)
  const previous = SURVEY[index - 1]
  const { title, description } = TEXTS[question]
  return (
    <>
      <DialogHeader>
        <p className="text-label text-muted-foreground">
          Question {index + 1} of {SURVEY.length} · optional
        </p>
        <DialogTitle className="pr-6">{title}</DialogTitle>
        <DialogDescription>{description}</DialogDescription>
      </DialogHeader>
      {question === 'reasons' && <Reasons {...props} />}
      {question === 'disliked' && <Disliked {...props} />}
      {question === 'replacement' && <Replacement {...props} />}
      <DialogFooter className="items-center">
        <Button variant="link" size="sm" className="mr-auto px-0" onClick={() => onStep('goodbye')}>
          Skip to the end
        </Button>
        {previous && (
          <Button variant="secondary" size="sm" onClick={() => onStep(previous)}>
            Back
          </Button>
        )}
        <Button size="sm" onClick={() => onStep(SURVEY[index + 1] ?? 'goodbye')}>
          Next
        </Button>
      </DialogFooter>
    </>
  )
}

type QuestionProps = Pick<SurveyDialogProps, 'answers' | 'onAnswers'>

/**
 * Several reasons can be ticked, and the free text is independent of them. The text is stored just
 * as typed, up to 1000 characters, because trimming it here would swallow a space typed between
 * two words.
 */
function Reasons({ answers: { reasons, detail }, onAnswers }: QuestionProps) {
  return (
    <>
      {REASONS.map(({ id, label }) => (
        <label key={id} className="flex h-8 items-center gap-2.5">
          <Checkbox
            checked={reasons.includes(id)}
            onCheckedChange={() => onAnswers({ reasons: toggleIn(reasons, id) })}
          />
          {label}
        </label>
      ))}
      <textarea
        rows={3}
        maxLength={1000}
        aria-label="Anything else you want to tell us"
        placeholder="Anything else you want to tell us"
        value={detail}
        onChange={(event) => onAnswers({ detail: event.target.value })}
        className={cx(fieldStyles, 'mt-2 h-auto resize-none py-2')}
      />
    </>
  )
}

const Chips = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-wrap gap-2">{children}</div>
)

/**
 * Works like the reasons: a click adds the id to the list, and a second click takes it out again.
 */
const Disliked = ({ answers: { disliked }, onAnswers }: QuestionProps) => (
  <Chips>
    {DISLIKED.map(({ id, label }) => (
      <Chip
        key={id}
        selected={disliked.includes(id)}
        onClick={() => onAnswers({ disliked: toggleIn(disliked, id) })}
      >
        {label}
      </Chip>
    ))}
  </Chips>
)

/**
 * Allows one choice at most, and a click on the selected chip sets it back to ''. The chip's text
 * is both its key and the stored value, so the texts must differ from each other. The field for an
 * own answer exists only while `OTHER` is selected, but its text is kept in `ownReplacement` when
 * another chip is chosen, and shows up again on return.
 */
function Replacement({ answers: { replacement, ownReplacement }, onAnswers }: QuestionProps) {
  return (
    <>
      <Chips>
        {[...REPLACEMENTS, OTHER].map((text) => (
          <Chip
            key={text}
            selected={text === replacement}
            onClick={() => onAnswers({ replacement: text === replacement ? '' : text })}
          >
            {text}
          </Chip>
        ))}
      </Chips>
      {replacement === OTHER && (
        <Input
          autoFocus
          maxLength={100}
          aria-label="What will you use?"
          placeholder="What will you use?"
          value={ownReplacement}
          onChange={(event) => onAnswers({ ownReplacement: event.target.value })}
          className="mt-3"
        />
      )}
    </>
  )
}

/**
 * Both buttons are disabled while the deletion runs, so it cannot be started twice or cancelled
 * halfway from here. A failure appears above them, and the buttons work again once `busy` is
 * false.
 */
function Goodbye({ error, busy, onCancel, onDelete }: SurveyDialogProps) {
  return (
    <>
      <DialogHeader className="pt-2">
        <Heart className="mb-2 size-7 text-primary-strong" />
        <DialogTitle className="pr-6">Thank you for trying Nuvra</DialogTitle>
        <DialogDescription>
          We really enjoyed having you here. Your answers help us make Nuvra better for everyone. If you ever
          want to come back, the door is always open.
        </DialogDescription>
      </DialogHeader>
      <p>Do you still want to delete your account? This can’t be undone.</p>
      <DeletionError error={error} />
      <DialogFooter>
        <Button variant="secondary" size="sm" disabled={busy} onClick={onCancel}>
          Keep my account
        </Button>
        <Button variant="danger" size="sm" disabled={busy} onClick={onDelete}>
          {busy ? 'Deleting…' : 'Delete my account'}
        </Button>
      </DialogFooter>
    </>
  )
}
