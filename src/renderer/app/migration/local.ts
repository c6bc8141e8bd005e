import { LIMITS } from '../../../shared/limits.ts'
import { isRecord } from '@/lib/asRecord'
import { readJson, readText } from '@/lib/storage'
import type { BannerSetting, IconRef } from '@/workspace/types'

/** A page as older versions stored it on this machine. */
export interface LocalPage {
  id: string
  spaceId: string
  typeId: string
  name: string
  icon: IconRef | null
  banner: BannerSetting
  favorite: boolean
  locked: boolean
}

export interface LocalSpace {
  id: string
  name: string
  favorite: boolean
  pages: LocalPage[]
}

const SPACES_KEY = 'nuvra:spaces'
/** Contains the time at which the workspace was copied to an account. */
export const MIGRATED_KEY = 'nuvra:migrated'

const entries = (list: unknown) =>
  Array.isArray(list) ? list.filter(isRecord).filter(({ id }) => typeof id === 'string' && id !== '') : []
const text = (value: unknown) => (typeof value === 'string' ? value : '')

/** Whether this machine has a workspace that was never copied to an account. */
export function needsMigration(): boolean {
  return !readText(MIGRATED_KEY) && readLocalSpaces().length > 0
}

/** Reads only what the server accepts: a single invalid value must not prevent the rest from being copied. */
export function readLocalSpaces(): LocalSpace[] {
  return entries(readJson(SPACES_KEY)).map((space) => {
    const spaceId = space.id as string
    return {
      id: spaceId,
      name: text(space.name),
      favorite: space.favorite === true,
      pages: entries(space.pages)
        .filter(({ typeId }) => text(typeId) !== '')
        .map((page) => ({
          id: page.id as string,
          spaceId,
          typeId: text(page.typeId),
          name: text(page.name).slice(0, LIMITS.name),
          icon: isRecord(page.icon) ? page.icon : null,
          banner: isRecord(page.banner) && text(page.banner.type) ? (page.banner as BannerSetting) : null,
          favorite: page.favorite === true,
          locked: page.locked === true,
        })),
    }
  })
}
