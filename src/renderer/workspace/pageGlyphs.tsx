import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/**
 * The icons of the page types, in the style of the icon set. Filled icons are drawn as outlines with the stroke width
 * of the set, so that both kinds look alike in one list.
 */

type GlyphProps = ComponentProps<'svg'>

const strokes = {
  stroke: 'currentColor',
  strokeWidth: 2,
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const

/** The class sets the same stroke width as the icon set has at this size. */
const weight = (className: string | undefined) => cx('page-glyph', className)

export function TasksIcon(props: GlyphProps) {
  return (
    <svg viewBox="0 0 24 24" fill="none" {...props}>
      <path
        fill="currentColor"
        d="M8 2.1h8a5.9 5.9 0 0 1 5.9 5.9v8a5.9 5.9 0 0 1 -5.9 5.9h-8a5.9 5.9 0 0 1 -5.9-5.9v-8a5.9 5.9 0 0 1 5.9-5.9zM8 3.9a4.1 4.1 0 0 0 -4.1 4.1v8a4.1 4.1 0 0 0 4.1 4.1h8a4.1 4.1 0 0 0 4.1-4.1v-8a4.1 4.1 0 0 0 -4.1-4.1zM7.6 8.6l1.3 1.3a.85 .85 0 0 1 -1.2 1.2l-1.3-1.3a.85 .85 0 0 1 1.2-1.2zM7.68 9.92l2.4-2.6a.85 .85 0 0 1 1.25 1.15l-2.4 2.6a.85 .85 0 0 1 -1.25-1.15zM13.9 8.35h3.2a.85 .85 0 0 1 0 1.7h-3.2a.85 .85 0 0 1 0 -1.7zM7.6 14.3l1.3 1.3a.85 .85 0 0 1 -1.2 1.2l-1.3-1.3a.85 .85 0 0 1 1.2-1.2zM7.68 15.62l2.4-2.6a.85 .85 0 0 1 1.25 1.15l-2.4 2.6a.85 .85 0 0 1 -1.25-1.15zM13.9 14.05h3.2a.85 .85 0 0 1 0 1.7h-3.2a.85 .85 0 0 1 0 -1.7z"
      />
    </svg>
  )
}

function HabitsIcon(props: GlyphProps) {
  return (
    <svg viewBox="0 0 24 26" fill="none" {...props}>
      <path
        fill="currentColor"
        d="M6.4 4.5h5.9a.9 .9 0 0 1 0 1.8h-5.9a.9 .9 0 0 1 0 -1.8zM2.1 8.8A4.3 4.3 0 0 1 6.4 4.5A.9 .9 0 0 1 6.4 6.3A2.5 2.5 0 0 0 3.9 8.8A.9 .9 0 0 1 2.1 8.8zM3.9 8.8v11.8a.9 .9 0 0 1 -1.8 0v-11.8a.9 .9 0 0 1 1.8 0zM6.4 24.9A4.3 4.3 0 0 1 2.1 20.6A.9 .9 0 0 1 3.9 20.6A2.5 2.5 0 0 0 6.4 23.1A.9 .9 0 0 1 6.4 24.9zM6.4 23.1h10.2a.9 .9 0 0 1 0 1.8h-10.2a.9 .9 0 0 1 0 -1.8zM20.9 20.6A4.3 4.3 0 0 1 16.6 24.9A.9 .9 0 0 1 16.6 23.1A2.5 2.5 0 0 0 19.1 20.6A.9 .9 0 0 1 20.9 20.6zM20.9 14.8v5.8a.9 .9 0 0 1 -1.8 0v-5.8a.9 .9 0 0 1 1.8 0zM8.9 3v4.4a.9 .9 0 0 1 -1.8 0v-4.4a.9 .9 0 0 1 1.8 0zM3 10.3h9.3a.9 .9 0 0 1 0 1.8h-9.3a.9 .9 0 0 1 0 -1.8zM8.64 16.96l2.3 2.3a.9 .9 0 0 1 -1.27 1.27l-2.3-2.3a.9 .9 0 0 1 1.27-1.27zM9.65 19.28l4.5-4.7a.9 .9 0 0 1 1.3 1.24l-4.5 4.7a.9 .9 0 0 1 -1.3-1.24zM17.4 2.2q.7 3.7 4.4 4.4q-3.7 .7 -4.4 4.4q-.7-3.7 -4.4-4.4q3.7-.7 4.4-4.4zM21.7 10q.32 1.68 2 2q-1.68 .32 -2 2q-.32-1.68 -2-2q1.68-.32 2-2z"
      />
    </svg>
  )
}

export function GoalsIcon(props: GlyphProps) {
  return (
    <svg viewBox="0 0 24 24" fill="none" {...props}>
      <clipPath id="goals-box">
        <path d="M0 0h24v24H0z" />
      </clipPath>
      <path
        fill="currentColor"
        clipPath="url(#goals-box)"
        d="M20.56 10.44A9.9 9.9 0 1 1 13.56 3.44A.9 .9 0 0 1 13.1 5.18A8.1 8.1 0 1 0 18.82 10.9A.9 .9 0 0 1 20.56 10.44zM16.22 11.6A5.4 5.4 0 1 1 12.4 7.78A.9 .9 0 0 1 11.93 9.52A3.6 3.6 0 1 0 14.48 12.07A.9 .9 0 0 1 16.22 11.6zM10.36 12.36l6.2-6.2a.9 .9 0 0 1 1.27 1.27l-6.2 6.2a.9 .9 0 0 1 -1.27-1.27zM18.1 3.9v2.9a.9 .9 0 0 1 -1.8 0v-2.9a.9 .9 0 0 1 1.8 0zM16.56 3.26l2.9-2.9a.9 .9 0 0 1 1.27 1.27l-2.9 2.9a.9 .9 0 0 1 -1.27-1.27zM17.2 5.9h2.9a.9 .9 0 0 1 0 1.8h-2.9a.9 .9 0 0 1 0 -1.8zM19.46 6.16l2.9-2.9a.9 .9 0 0 1 1.27 1.27l-2.9 2.9a.9 .9 0 0 1 -1.27-1.27zM20.99 .86l.4 2.5a.9 .9 0 0 1 -1.78 .28l-.4-2.5a.9 .9 0 0 1 1.78-.28zM20.64 2.61l2.5 .4a.9 .9 0 0 1 -.28 1.78l-2.5-.4a.9 .9 0 0 1 .28-1.78z"
      />
    </svg>
  )
}

function CalendarIcon({ className, ...props }: GlyphProps) {
  return (
    <svg viewBox="0 0 24 25" fill="none" {...strokes} className={weight(className)} {...props}>
      <path d="M7 4.5h10a4 4 0 0 1 4 4V19a4 4 0 0 1-4 4H7a4 4 0 0 1-4-4V8.500a4 4 0 0 1 4-4zM8 2v4.500M16 2v4.500M3 10.500h18" />
    </svg>
  )
}

export function NotesIcon({ className, ...props }: GlyphProps) {
  return (
    <svg viewBox="0 0 22 22" fill="none" {...strokes} className={weight(className)} {...props}>
      <path d="M13.5 20H6a4 4 0 0 1-4-4V6a4 4 0 0 1 4-4h10a4 4 0 0 1 4 4v7.500zM13.5 20v-3.500a3 3 0 0 1 3-3H20M6.5 7h9M6.5 11h4.5" />
    </svg>
  )
}

function BudgetIcon({ className, ...props }: GlyphProps) {
  return (
    <svg viewBox="0 0 22 19" fill="none" {...strokes} className={weight(className)} {...props}>
      <path d="M4 1.200h14a3 3 0 0 1 3 3v6.600a3 3 0 0 1-3 3H4a3 3 0 0 1-3-3V4.200a3 3 0 0 1 3-3zM11 13.800v4M7 17.800h8M6 9.200l3-3 2.8 2.300L16 5" />
    </svg>
  )
}

export function BookshelfIcon(props: GlyphProps) {
  return (
    <svg viewBox="0 0 24 24" fill="none" {...props}>
      <path
        fill="currentColor"
        d="M5.3 5.4v13.5a.9 .9 0 0 1 -1.8 0v-13.5a.9 .9 0 0 1 1.8 0zM3.5 5.4A3.7 3.7 0 0 1 7.2 1.7A.9 .9 0 0 1 7.2 3.5A1.9 1.9 0 0 0 5.3 5.4A.9 .9 0 0 1 3.5 5.4zM7.2 1.7h10.2a.9 .9 0 0 1 0 1.8h-10.2a.9 .9 0 0 1 0 -1.8zM17.4 1.7A3.1 3.1 0 0 1 20.5 4.8A.9 .9 0 0 1 18.7 4.8A1.3 1.3 0 0 0 17.4 3.5A.9 .9 0 0 1 17.4 1.7zM20.5 4.8v16.6a.9 .9 0 0 1 -1.8 0v-16.6a.9 .9 0 0 1 1.8 0zM7 20.5h12.6a.9 .9 0 0 1 0 1.8h-12.6a.9 .9 0 0 1 0 -1.8zM7 22.3A3.45 3.45 0 0 1 7 15.4A.9 .9 0 0 1 7 17.2A1.65 1.65 0 0 0 7 20.5A.9 .9 0 0 1 7 22.3zM7 15.4h12.6a.9 .9 0 0 1 0 1.8h-12.6a.9 .9 0 0 1 0 -1.8zM10.5 2.6v7.1a.9 .9 0 0 1 -1.8 0v-7.1a.9 .9 0 0 1 1.8 0zM9.06 8.98l2.5-1.9a.9 .9 0 0 1 1.09 1.43l-2.5 1.9a.9 .9 0 0 1 -1.09-1.43zM12.64 7.08l2.5 1.9a.9 .9 0 0 1 -1.09 1.43l-2.5-1.9a.9 .9 0 0 1 1.09-1.43zM15.5 2.6v7.1a.9 .9 0 0 1 -1.8 0v-7.1a.9 .9 0 0 1 1.8 0z"
      />
    </svg>
  )
}

export function FocusIcon(props: GlyphProps) {
  return (
    <svg viewBox="0 0 24 24" fill="none" {...props}>
      <path
        fill="currentColor"
        d="M3.1 13.8a8.9 8.9 0 1 1 17.8 0a8.9 8.9 0 1 1 -17.8 0zM4.9 13.8a7.1 7.1 0 1 0 14.2 0a7.1 7.1 0 1 0 -14.2 0zM9.8 1.5h4.4a.9 .9 0 0 1 0 1.8h-4.4a.9 .9 0 0 1 0 -1.8zM12.9 2.4v3.4a.9 .9 0 0 1 -1.8 0v-3.4a.9 .9 0 0 1 1.8 0zM7.3 13.15h1.9a.85 .85 0 0 1 0 1.7h-1.9a.85 .85 0 0 1 0 -1.7zM8.44 13.62l1.6-3.2a.85 .85 0 0 1 1.52 .76l-1.6 3.2a.85 .85 0 0 1 -1.52-.76zM11.59 10.48l2.4 5.8a.85 .85 0 0 1 -1.57 .65l-2.4-5.8a.85 .85 0 0 1 1.57-.65zM12.46 16.18l1.5-2.6a.85 .85 0 0 1 1.47 .85l-1.5 2.6a.85 .85 0 0 1 -1.47-.85zM14.7 13.15h2a.85 .85 0 0 1 0 1.7h-2a.85 .85 0 0 1 0 -1.7z"
      />
    </svg>
  )
}

function DashboardIcon(props: GlyphProps) {
  return (
    <svg viewBox="0 0 24 24" fill="none" {...props}>
      <path
        fill="currentColor"
        d="M5 2.1h3.2a2.9 2.9 0 0 1 2.9 2.9v6.6a2.9 2.9 0 0 1 -2.9 2.9h-3.2a2.9 2.9 0 0 1 -2.9-2.9v-6.6a2.9 2.9 0 0 1 2.9-2.9zM5 3.9a1.1 1.1 0 0 0 -1.1 1.1v6.6a1.1 1.1 0 0 0 1.1 1.1h3.2a1.1 1.1 0 0 0 1.1-1.1v-6.6a1.1 1.1 0 0 0 -1.1-1.1zM4.7 16.1h3.8a2.6 2.6 0 0 1 2.6 2.6v.6a2.6 2.6 0 0 1 -2.6 2.6h-3.8a2.6 2.6 0 0 1 -2.6-2.6v-.6a2.6 2.6 0 0 1 2.6-2.6zM4.7 17.9a.8 .8 0 0 0 -.8 .8v.6a.8 .8 0 0 0 .8 .8h3.8a.8 .8 0 0 0 .8-.8v-.6a.8 .8 0 0 0 -.8-.8zM15.5 2.1h3.8a2.6 2.6 0 0 1 2.6 2.6v.6a2.6 2.6 0 0 1 -2.6 2.6h-3.8a2.6 2.6 0 0 1 -2.6-2.6v-.6a2.6 2.6 0 0 1 2.6-2.6zM15.5 3.9a.8 .8 0 0 0 -.8 .8v.6a.8 .8 0 0 0 .8 .8h3.8a.8 .8 0 0 0 .8-.8v-.6a.8 .8 0 0 0 -.8-.8zM15.8 9.5h3.2a2.9 2.9 0 0 1 2.9 2.9v6.6a2.9 2.9 0 0 1 -2.9 2.9h-3.2a2.9 2.9 0 0 1 -2.9-2.9v-6.6a2.9 2.9 0 0 1 2.9-2.9zM15.8 11.3a1.1 1.1 0 0 0 -1.1 1.1v6.6a1.1 1.1 0 0 0 1.1 1.1h3.2a1.1 1.1 0 0 0 1.1-1.1v-6.6a1.1 1.1 0 0 0 -1.1-1.1z"
      />
    </svg>
  )
}

function QuickCaptureIcon(props: GlyphProps) {
  return (
    <svg viewBox="0 0 24 24" fill="none" {...props}>
      <mask id="quick-capture-pencil">
        <path fill="#fff" d="M0 0h24v24H0z" />
        <path stroke="#000" strokeWidth="5.6" strokeLinejoin="round" d="M19.7 4.3 11 13z" />
      </mask>
      <path
        fill="currentColor"
        mask="url(#quick-capture-pencil)"
        d="M7 3.1h9a4.9 4.9 0 0 1 4.9 4.9v9a4.9 4.9 0 0 1 -4.9 4.9h-9a4.9 4.9 0 0 1 -4.9-4.9v-9a4.9 4.9 0 0 1 4.9-4.9zM7 4.9a3.1 3.1 0 0 0 -3.1 3.1v9a3.1 3.1 0 0 0 3.1 3.1h9a3.1 3.1 0 0 0 3.1-3.1v-9a3.1 3.1 0 0 0 -3.1-3.1z"
      />
      <path
        fill="currentColor"
        d="M9.36 10.66l8.3-8.3a.9 .9 0 0 1 1.27 1.27l-8.3 8.3a.9 .9 0 0 1 -1.27-1.27zM17.64 2.38A2.81 2.81 0 0 1 21.76 6.22A.9 .9 0 0 1 20.44 4.99A1.01 1.01 0 0 0 18.96 3.61A.9 .9 0 0 1 17.64 2.38zM21.74 6.24l-8.4 8.4a.9 .9 0 0 1 -1.27-1.27l8.4-8.4a.9 .9 0 0 1 1.27 1.27zM12.93 14.87l-3.7 1a.9 .9 0 0 1 -.47-1.74l3.7-1a.9 .9 0 0 1 .47 1.74zM8.13 14.77l1-3.7a.9 .9 0 0 1 1.74 .47l-1 3.7a.9 .9 0 0 1 -1.74-.47z"
      />
    </svg>
  )
}

export const PAGE_ICONS = {
  tasks: TasksIcon,
  habits: HabitsIcon,
  goals: GoalsIcon,
  calendar: CalendarIcon,
  notes: NotesIcon,
  budget: BudgetIcon,
  bookshelf: BookshelfIcon,
  focus: FocusIcon,
  dashboard: DashboardIcon,
  'quick-capture': QuickCaptureIcon,
}
