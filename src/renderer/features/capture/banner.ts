import { useState } from 'react'
import { asRecord } from '@/lib/asRecord'
import { accountId } from '@/lib/server/session'
import { readJson, removeText, writeJson } from '@/lib/storage'
import { clearBannerImage, defaultBannerFor } from '@/workspace/banners'
import { QUICK_CAPTURE } from '@/workspace/pageTypes'
import type { BannerSetting } from '@/workspace/types'

const BANNER_KEY = 'nuvra:quick-capture-banner'

/** Whoever has chosen it is gone for good. */
export function forgetBanner(account: string): void {
  if (asRecord(readJson(BANNER_KEY)).account !== account) return
  removeText(BANNER_KEY)
  clearBannerImage(QUICK_CAPTURE.id)
}

/** The inbox's banner, which belongs to this machine. */
export function useQuickCaptureBanner(): [banner: BannerSetting, setBanner: (banner: BannerSetting) => void] {
  const [banner, setBanner] = useState(
    () => (readJson(BANNER_KEY) ?? defaultBannerFor(QUICK_CAPTURE.id)) as BannerSetting,
  )
  return [
    banner,
    (next) => {
      setBanner(next)
      writeJson(BANNER_KEY, { ...next, account: accountId() })
    },
  ]
}
