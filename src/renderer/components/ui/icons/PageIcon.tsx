import type { ComponentType, CSSProperties } from 'react'
import { ICON_COLORS } from '@/lib/colors'
import { cx } from '@/lib/cx'
import { loadLater } from '@/lib/lazyPage'
import type { Icon } from '@/lib/menu'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import type { IconRef } from '@/workspace/types'

const PAGE_TYPE_ICONS: Readonly<Record<string, Icon>> = Object.fromEntries(
  Object.entries(PAGE_ICONS).map(([type, glyph]) => [`page:${type}`, glyph]),
)

let loadedIcons: Readonly<Record<string, Icon>> = {}

/** Loads the icon set. Only a workspace whose pages use icons of the set has to wait for it. */
export async function loadSetIcons(): Promise<void> {
  loadedIcons = (await import('./setIcons')).SET_ICONS
}
loadLater(loadSetIcons)

export const isSetIcon = (id: string | null | undefined): boolean => id?.startsWith('lucide:') ?? false

const findIcon = (icons: Readonly<Record<string, Icon>>, id: string) =>
  Object.hasOwn(icons, id) ? icons[id] : undefined

/** The icon with a stored id, or null if there is none. */
export function resolveIcon(id: string | null | undefined): Icon | null {
  return id ? (findIcon(loadedIcons, id) ?? findIcon(PAGE_TYPE_ICONS, id) ?? null) : null
}

/** "lucide:AlarmClock" becomes "alarm clock". */
export function iconLabel(id: string): string {
  return id
    .slice(id.indexOf(':') + 1)
    .replace(/([a-z])([A-Z0-9])/g, '$1 $2')
    .replaceAll('-', ' ')
    .toLowerCase()
}

/** The CSS value of an icon colour. Undefined for no colour and for unknown ones. */
export function iconColorStyle(color: string | null | undefined): string | undefined {
  return color && ICON_COLORS.some(({ id }) => id === color) ? `var(--icon-${color})` : undefined
}

/** The props that every icon passes on to its SVG element. */
interface GlyphProps {
  className: string
  style: CSSProperties
  'aria-hidden': true
}

interface PageIconProps {
  /** A page, or anything else that has an icon. */
  page?: { icon?: IconRef | null | undefined } | null | undefined
  /** Shown if the page has no icon of its own. Usually the icon of its type. */
  typeIcon?: Icon | null | undefined
  className?: string | undefined
}

export function PageIcon({ page, typeIcon, className }: PageIconProps) {
  const Glyph = (resolveIcon(page?.icon?.id) ?? typeIcon) as ComponentType<GlyphProps> | null | undefined
  if (!Glyph) return null
  return (
    <Glyph
      aria-hidden
      className={cx('shrink-0', className)}
      style={{ color: iconColorStyle(page?.icon?.color) }}
    />
  )
}
