import { readText, removeText } from '@/lib/storage'
import { QUICK_CAPTURE } from './pageTypes'
import { encodePicture, storePicture } from './pictures'
import type { BannerSetting, PageTypeId } from './types'

interface BannerGradient {
  id: string
  label: string
  css: string
}

const gradient = (
  id: string,
  label: string,
  [a, b, c, d]: [string, string, string, string],
): BannerGradient => ({
  id,
  label,
  css: `linear-gradient(100deg, ${a} 0%, ${b} 36%, ${c} 70%, ${d} 100%)`,
})

const EMBER = gradient('ember', 'Ember', ['#472238', '#822f3f', '#bf533a', '#da924f'])

export const BANNER_GRADIENTS: readonly BannerGradient[] = [
  EMBER,
  gradient('dusk', 'Dusk', ['#25274b', '#4c396b', '#8f5483', '#cf8673']),
  gradient('tide', 'Tide', ['#192f46', '#1a5370', '#2e7f8e', '#71afa9']),
  gradient('moss', 'Moss', ['#183129', '#2b4f3b', '#54774d', '#9fa465']),
  gradient('clay', 'Clay', ['#422826', '#704439', '#9f684e', '#be9a76']),
  gradient('ink', 'Ink', ['#14151e', '#202637', '#2d3c56', '#43617b']),
  gradient('aurora', 'Aurora', ['#262347', '#1f476e', '#167a7f', '#65b58c']),
  gradient('plum', 'Plum', ['#321d37', '#5d2c54', '#91466a', '#c67a7c']),
  gradient('sand', 'Sand', ['#4c3c33', '#715c49', '#998265', '#beb091']),
  gradient('slate', 'Slate', ['#242930', '#3a444d', '#566670', '#7d9097']),
]

type GradientSetting = Extract<BannerSetting, { type: 'gradient' }>

export const DEFAULT_BANNER: GradientSetting = { type: 'gradient', id: EMBER.id }

const DEFAULT_BANNER_BY_TYPE: Readonly<Record<PageTypeId | typeof QUICK_CAPTURE.id, string>> = {
  tasks: 'ember',
  habits: 'dusk',
  goals: 'tide',
  calendar: 'moss',
  notes: 'clay',
  budget: 'aurora',
  bookshelf: 'sand',
  focus: 'plum',
  dashboard: 'slate',
  trips: 'tide',
  [QUICK_CAPTURE.id]: 'aurora',
}

export const gradientById = (id: string | null | undefined): BannerGradient =>
  BANNER_GRADIENTS.find((row) => row.id === id) ?? EMBER

export function defaultBannerFor(typeId: string | null | undefined): GradientSetting {
  const defaults: Readonly<Record<string, string | undefined>> = DEFAULT_BANNER_BY_TYPE
  const id = typeId ? defaults[typeId] : undefined
  return id ? { type: 'gradient', id } : DEFAULT_BANNER
}

type ResolvedBanner = { type: 'image'; src: string; posY: number } | { type: 'gradient'; css: string }

/** Returns the banner to show. If its image is not on this device, that is the first gradient. */
export function resolveBanner(
  ownerId: string,
  setting: BannerSetting | undefined,
  typeId?: string | null,
): ResolvedBanner {
  const banner = setting ?? defaultBannerFor(typeId)
  if (banner.type === 'gradient') return { type: 'gradient', css: gradientById(banner.id).css }
  const src = readBannerImage(ownerId)
  if (!src) return { type: 'gradient', css: EMBER.css }
  // Settings written before images could be moved have no position.
  const { posY } = banner as { posY?: number }
  return { type: 'image', src, posY: posY ?? 0.5 }
}

/** The owner id of the picture behind a page's focus sessions. */
export const sessionOwner = (pageId: string) => `focus:${pageId}`

/** An owner id is the id of a page, a `sessionOwner`, or "note:<noteId>" for the cover of a note. */
export const imageKey = (ownerId: string) => `nuvra:banner-img:${ownerId}`

const MAX_EDGE = 2400

/** Stores an image on this device and returns its data URL. Throws an error with a message for the user. */
export async function storeBannerImage(ownerId: string, file: File): Promise<string> {
  const data = await encodePicture(file, MAX_EDGE)
  if (!storePicture(imageKey(ownerId), data)) {
    throw new Error(
      'Not enough local storage for this image. Remove a banner from another page, or use a smaller file.',
    )
  }
  return data
}

export const readBannerImage = (ownerId: string): string | null => readText(imageKey(ownerId))

export const clearBannerImage = (ownerId: string): void => removeText(imageKey(ownerId))

/** Returns false if there is no image to copy or no room for it. */
export function copyBannerImage(fromOwnerId: string, toOwnerId: string): boolean {
  const image = readBannerImage(fromOwnerId)
  return image !== null && storePicture(imageKey(toOwnerId), image)
}
