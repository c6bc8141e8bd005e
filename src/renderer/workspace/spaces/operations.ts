import type { Page, Space } from '../types'

type SpacePatch = Partial<Pick<Space, 'name' | 'favorite'>>

/** `spaceId` moves the page to another space. */
export type PagePatch = Partial<Pick<Page, 'name' | 'banner' | 'icon' | 'favorite' | 'locked'>> & {
  spaceId?: string
}

export interface CopyOptions {
  /** Copy the rows too. */
  entries?: boolean | undefined
  /** Copy the page settings too. */
  setup?: boolean | undefined
}

/** `copied` says what the server has copied. The caller copies the rest. */
export interface CopiedPage extends Page {
  copied?: { entries: boolean; settings: boolean } | undefined
}

/** Whole settings records by feature name; null removes one. */
export type PageSettingsPatch = Record<string, unknown>

/**
 * Everything that reads or changes the workspace tree. `key` is an idempotency key: a repeated request returns what the
 * first one has created.
 */
export interface WorkspaceOperations {
  listSpaces: () => Promise<Space[]>
  createSpace: (fields: { name?: string | undefined }, key?: string) => Promise<Space>
  updateSpace: (spaceId: string, patch: SpacePatch) => Promise<unknown>
  deleteSpace: (spaceId: string) => Promise<string>
  reorderSpaces: (ids: readonly string[]) => Promise<void>
  createPage: (
    spaceId: string,
    fields: { typeId: string; name: string },
    key?: string,
  ) => Promise<Page | null>
  updatePage: (pageId: string, patch: PagePatch) => Promise<unknown>
  deletePage: (pageId: string) => Promise<string>
  reorderPages: (spaceId: string, ids: readonly string[]) => Promise<void>
  copyPage: (
    sourcePageId: string,
    options: CopyOptions & { spaceId?: string | undefined; name?: string | undefined },
    key?: string,
  ) => Promise<CopiedPage | null>
  /**
   * `base`: the settings of the page that the patch was made on. If the server has other ones by now, it refuses the
   * patch with 412.
   */
  patchPageSettings: (
    pageId: string,
    patch: PageSettingsPatch,
    base?: Readonly<Record<string, unknown>>,
  ) => Promise<unknown>
}

/** The query-cache key of the tree. */
export const spacesKey = ['spaces'] as const
