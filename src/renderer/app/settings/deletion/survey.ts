/*
 * Holds the questions of the survey, the choices they offer and the shape of the answers. The
 * dialog reads the lists and changes the answers through `toggleIn`; at the end `toRequestFields`
 * folds the own answer into `replacement` and trims the texts.
 */
import { PAGE_TYPES } from '@/workspace/pageTypes'

/**
 * The order here is the order in which the questions are asked, and the type `Question` is derived
 * from it.
 */
export const SURVEY = ['reasons', 'disliked', 'replacement'] as const

export type Question = (typeof SURVEY)[number]

interface Answer {
  id: string
  label: string
}

/**
 * The ids are sent to the server, while the labels are only shown. The id 'other' opens no text
 * field, unlike `OTHER` below.
 */
export const REASONS: readonly Answer[] = [
  { id: 'not-using', label: 'I don’t use it enough' },
  { id: 'missing-feature', label: 'Something I need is missing' },
  { id: 'too-complex', label: 'It’s more complicated than I want' },
  { id: 'bugs', label: 'It didn’t work reliably' },
  { id: 'price', label: 'The price isn’t right for me' },
  { id: 'privacy', label: 'I’d rather my data wasn’t online' },
  { id: 'switching', label: 'I’m moving to something else' },
  { id: 'other', label: 'Something else' },
]

/**
 * Starts with one entry for each page type, so a new page type appears here without a change.
 */
export const DISLIKED: readonly Answer[] = [
  ...PAGE_TYPES.map(({ id, label }) => ({ id, label })),
  { id: 'quick-capture', label: 'Quick Capture' },
  { id: 'sign-in', label: 'Signing in' },
  { id: 'look', label: 'How it looks' },
  { id: 'speed', label: 'Speed' },
]

/** Shows a text field for any other answer. */
export const OTHER = 'Something else'

export const REPLACEMENTS: readonly string[] = [
  'Pen and paper',
  'Todoist',
  'Google Calendar or Google Tasks',
  'Obsidian',
  'Apple Notes or Apple Reminders',
  'Trello',
  'Evernote',
  'Nothing for now',
]

export interface Answers {
  reasons: readonly string[]
  detail: string
  disliked: readonly string[]
  replacement: string
  /** The text typed for `OTHER`. */
  ownReplacement: string
}

export const NO_ANSWERS: Answers = {
  reasons: [],
  detail: '',
  disliked: [],
  replacement: '',
  ownReplacement: '',
}

/**
 * Returns a new list and leaves the given one as it was. With ['bugs'], toggling 'price' gives
 * ['bugs', 'price'], and toggling 'bugs' gives [].
 */
export const toggleIn = (list: readonly string[], id: string): string[] =>
  list.includes(id) ? list.filter((other) => other !== id) : [...list, id]

/** Returns the answers in the form that the server expects. */
export const toRequestFields = ({ reasons, detail, disliked, replacement, ownReplacement }: Answers) => ({
  reasons,
  detail: detail.trim(),
  disliked,
  replacement: (replacement === OTHER ? ownReplacement : replacement).trim(),
})
