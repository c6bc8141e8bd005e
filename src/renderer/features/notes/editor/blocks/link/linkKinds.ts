/*
 * Maps the `kind` of a block to the links it may offer and to its prompt. A kind without an entry
 * is treated as a page and gets the general prompt.
 */
import { FileSymlink } from 'lucide-react'
import { CALENDAR_KINDS, GOAL_KINDS, TASK_KINDS, type LinkKind, type LinkKinds } from '@/features/links/kinds'
import type { Block } from '../../../model'

const PAGE: LinkKind = { typeId: null, noun: 'page', label: 'Pages', icon: FileSymlink }

/**
 * On a shared key the later spread wins, so a `page` key in one of them would replace `PAGE`.
 */
const KINDS: LinkKinds = { page: PAGE, ...TASK_KINDS, ...GOAL_KINDS, ...CALENDAR_KINDS }

export const linkKind = (kind: string): LinkKind => KINDS[kind] ?? PAGE

/** What a block can link to: its own kind or, if it has none, all kinds. */
export const kindsFor = ({ kind }: Block): LinkKinds => (kind ? { [kind]: linkKind(kind) } : KINDS)

const PROMPTS: Readonly<Record<string, string>> = {
  page: 'Link a page',
  task: 'Link a task — its whole row appears here',
  goal: 'Link a goal',
  calendar: 'Put this note on a calendar',
}

export const promptFor = ({ kind }: Block) =>
  PROMPTS[kind ?? ''] ?? 'Link a page, a task, a goal or a calendar'
