import type { PickedFile } from '@platform'
import { pageSettingsKey, usePageSettingsStore } from '@/lib/settings/pageSettings'
import type { BannerSetting } from '@/workspace/types'
import { clampPlan, FIRST_PLAN, type FocusPlan } from './model'

export interface FocusPageSettings extends Omit<FocusPlan, 'mode'> {
  /** The page whose tasks make the shortlist; null takes the first one. */
  taskPageId: string | null
  /** Behind a session. */
  background: NonNullable<BannerSetting>
  sound: SoundSource
  /** The user's own audio files, which only the host can find. */
  library: PickedFile[]
  /** Two notes are heard at every change of phase. */
  chime: boolean
  /** From 0 to 1, of those notes and of the files. */
  volume: number
}

type SoundSource = 'none' | 'library'

export const SOUND_SOURCES: readonly { id: SoundSource; label: string; hint: string }[] = [
  { id: 'none', label: 'None', hint: 'No audio during a session.' },
  { id: 'library', label: 'My files', hint: 'Play audio files you pick from this machine.' },
]

export const DEFAULT_BACKGROUND: NonNullable<BannerSetting> = { type: 'gradient', id: 'dusk' }

const DEFAULT_SETTINGS: FocusPageSettings = {
  focusMinutes: FIRST_PLAN.focusMinutes,
  breakMinutes: FIRST_PLAN.breakMinutes,
  cycles: FIRST_PLAN.cycles,
  taskPageId: null,
  background: DEFAULT_BACKGROUND,
  sound: 'none',
  library: [],
  chime: true,
  volume: 0.6,
}

export const SETTINGS_KEY = (pageId: string) => pageSettingsKey('focus', pageId)

function load(stored: unknown): FocusPageSettings {
  const given = (stored ?? {}) as Partial<FocusPageSettings>
  const record = { ...DEFAULT_SETTINGS, ...given }
  const { focusMinutes, breakMinutes, cycles } = clampPlan(record)
  return {
    ...record,
    focusMinutes,
    breakMinutes,
    cycles,
    background: given.background ?? DEFAULT_BACKGROUND,
    library: Array.isArray(record.library) ? record.library : [],
    sound: SOUND_SOURCES.some(({ id }) => id === record.sound) ? record.sound : 'none',
  }
}

export const useFocusSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

/** What a new session starts as; whether it is a stopwatch is said anew for each. */
export const defaultPlan = (settings: FocusPageSettings): FocusPlan =>
  clampPlan({ ...settings, mode: 'timer' })
