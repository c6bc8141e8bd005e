import { useState } from 'react'
import { asRecord } from '@/lib/asRecord'
import { accountId } from '@/lib/server/session'
import { readJson, removeText, writeJson } from '@/lib/storage'
import { clearBannerImage, defaultBannerFor } from '@/workspace/banners'
import { QUICK_CAPTURE } from '@/workspace/pageTypes'
import type { BannerSetting } from '@/workspace/types'

const BANNER_KEY = 'nuvra:quick-capture-banner'

/** Called when an account has been deleted. Removes the banner if that account has chosen it. */
export function forgetBanner(account: string): void {
  if (asRecord(readJson(BANNER_KEY)).account !== account) return
  removeText(BANNER_KEY)
  clearBannerImage(QUICK_CAPTURE.id)
}

/** The banner of the inbox. It is stored only on this device. */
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
