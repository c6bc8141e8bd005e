import { useState } from 'react'
import { readJson, writeJson } from '@/lib/storage'
import type { BannerSetting } from '@/workspace/types'

const BANNER_KEY = 'nuvra:quick-capture-banner'
const AURORA: BannerSetting = { type: 'gradient', id: 'aurora' }

/** The inbox's banner, which belongs to this machine. */
export function useQuickCaptureBanner(): [banner: BannerSetting, setBanner: (banner: BannerSetting) => void] {
  const [banner, setBanner] = useState(() => (readJson(BANNER_KEY) ?? AURORA) as BannerSetting)
  return [
    banner,
    (next) => {
      setBanner(next)
      writeJson(BANNER_KEY, next)
    },
  ]
}
