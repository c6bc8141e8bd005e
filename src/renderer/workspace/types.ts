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

/** Null means the page type's default gradient. The image itself is kept on this machine. */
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

/** What every page component is given by the page route. */
export interface PageProps {
  page: Page
  space: Space
  /** The table alone, on "/p/<pageId>/table". */
  bare?: boolean
}
