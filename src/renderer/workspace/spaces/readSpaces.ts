/*
 * Builds the readers that turn a server response into spaces, field by field and with a fallback
 * for text and flags. The page reader is nested in the space reader, so `readSpaces` covers the
 * whole tree.
 */
import { asRecord, isRecord } from '@/lib/asRecord'
import { entriesOf, flagOr, optional, recordOrNull, textOr, type Reader } from '@/lib/readers'
import type { BannerSetting, IconRef, Page, Space } from '../types'

export const readIcon = recordOrNull<IconRef>({
  id: textOr(undefined),
  // Null is passed through as a value of its own; anything else goes through the text reader,
  // which falls back to undefined.
  color: (color) => (color === null ? null : textOr(undefined)(color)),
})

/** `resolveBanner` handles unknown types and missing parts. */
export const readBanner: Reader<BannerSetting> = (value) =>
  isRecord(value) ? (value as BannerSetting) : null

const readPages = entriesOf<Page>({
  typeId: textOr(''),
  name: textOr('Untitled'),
  settings: optional(asRecord),
  favorite: flagOr(false),
  locked: flagOr(false),
  banner: readBanner,
  icon: readIcon,
})

/** Reads the spaces from the server's response. */
export const readSpaces = entriesOf<Space>({
  name: textOr('Untitled'),
  favorite: flagOr(false),
  isDefault: optional(flagOr(false)),
  pages: readPages,
})
