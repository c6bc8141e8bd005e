export type PageTypeId =
  | 'tasks'
  | 'habits'
  | 'goals'
  | 'calendar'
  | 'notes'
  | 'budget'
  | 'bookshelf'
  | 'focus'
  | 'dashboard'
  | 'trips'

/** A custom icon: the icon's id ("lucide:<Name>" or "page:<type>") and an icon colour; either may be missing. */
export interface IconRef {
  id?: string | undefined
  color?: string | null | undefined
}

/** Null stands for the default gradient of the page type. The image itself is stored on this device. */
export type BannerSetting = { type: 'gradient'; id: string } | { type: 'image'; posY: number } | null

export interface Page {
  id: string
  /** One of `PageTypeId`, or a type that this version does not know. */
  typeId: string
  name: string
  /** Settings records by feature name ("tasks", "example-data"). */
  settings?: Record<string, unknown> | undefined
  favorite: boolean
  locked: boolean
  banner: BannerSetting
  icon: IconRef | null
}

export interface Space {
  id: string
  name: string
  favorite: boolean
  isDefault?: boolean | undefined
  pages: Page[]
}

/** The props of all page components. */
export interface PageProps {
  page: Page
  space: Space
  /** Whether to show only the table, on "/p/<pageId>/table". */
  bare?: boolean
}
