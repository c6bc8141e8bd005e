import type { PickedFile } from '@platform'
import { asRecord } from '@/lib/asRecord'
import { entriesOf, textOr } from '@/lib/readers'
import { completeSettings } from '@/lib/settings/completeSettings'
import { pageSettingsKey, usePageSettingsStore } from '@/lib/settings/pageSettings'
import { readBanner } from '@/workspace/spaces/readSpaces'
import type { BannerSetting } from '@/workspace/types'
import { clampPlan, DEFAULT_PLAN, type FocusPlan } from './model'

export interface FocusPageSettings extends Omit<FocusPlan, 'mode'> {
  /** The page that the shortlist of tasks comes from; null for the first one. */
  taskPageId: string | null
  /** The background of the session screen. */
  background: NonNullable<BannerSetting>
  sound: SoundSource
  /** The user's own audio files. Only the host knows their paths. */
  library: PickedFile[]
  /** Whether two notes are played when the phase changes. */
  chime: boolean
  /** The volume of the chime and of the audio files, from 0 to 1. */
  volume: number
}

type SoundSource = 'none' | 'library'

export const SOUND_SOURCES: readonly { id: SoundSource; label: string; hint: string }[] = [
  { id: 'none', label: 'None', hint: 'No audio during a session.' },
  { id: 'library', label: 'My files', hint: 'Play audio files you pick from this machine.' },
]

export const DEFAULT_BACKGROUND: NonNullable<BannerSetting> = { type: 'gradient', id: 'dusk' }

const DEFAULT_SETTINGS: FocusPageSettings = {
  focusMinutes: DEFAULT_PLAN.focusMinutes,
  breakMinutes: DEFAULT_PLAN.breakMinutes,
  cycles: DEFAULT_PLAN.cycles,
  taskPageId: null,
  background: DEFAULT_BACKGROUND,
  sound: 'none',
  library: [],
  chime: true,
  volume: 0.6,
}

export const SETTINGS_KEY = (pageId: string) => pageSettingsKey('focus', pageId)

const readFiles = entriesOf<PickedFile>({ name: textOr('') })

function load(stored: unknown): FocusPageSettings {
  const record = completeSettings(DEFAULT_SETTINGS, stored)
  const { focusMinutes, breakMinutes, cycles } = clampPlan(record)
  return {
    ...record,
    focusMinutes,
    breakMinutes,
    cycles,
    background: readBanner(asRecord(stored)['background']) ?? DEFAULT_BACKGROUND,
    library: readFiles(asRecord(stored)['library']),
    sound: SOUND_SOURCES.some(({ id }) => id === record.sound) ? record.sound : 'none',
  }
}

export const useFocusSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

/** The plan of a new session. It is always a timer at first: the user chooses a stopwatch anew for each session. */
export const defaultPlan = (settings: FocusPageSettings): FocusPlan =>
  clampPlan({ ...settings, mode: 'timer' })
