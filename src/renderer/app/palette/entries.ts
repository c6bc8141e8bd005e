/*
 * Builds the palette entries that need no page rows: Home and the pages, the settings, a few app
 * actions, and one “New … page” command for each page type. `buildIndex` turns these sources into
 * one entry shape, so the search and the result list can treat them alike. Spaces, callbacks and
 * icons are all passed in, so no hook is called here. Building has no effect on the app; an entry
 * acts only when its `run` is called. The order of the returned array counts, since a blank query
 * shows it unchanged.
 */
import type { Icon } from '@/lib/menu'
import { PAGE_TYPES, pageType } from '@/workspace/pageTypes'
import type { Page, PageTypeId, Space } from '@/workspace/types'

export interface PaletteEntry {
  /**
   * The result list uses this as its React key, so it must be unique across all sources. The
   * prefixes `nav:`, `page:`, `setting:` and `cmd:` keep them apart.
   */
  id: string
  /** The heading above the entry. */
  group: string
  label: string
  /** Muted text at the row's end. */
  hint?: string | undefined
  /** More words by which the entry is found, with a lower score than its label. */
  keywords?: string | undefined
  icon?: Icon | undefined
  /** The page whose icon is shown. If it has none, `icon` is shown. */
  page?: Page | undefined
  /**
   * Returns nothing, so a callback that works asynchronously has to deal with its own promise.
   */
  run: () => void
}

/**
 * `section` must be an id that `hasSettings` accepts, or the row is silently left out. Several
 * rows may share a section, but then their labels must differ, because section and label together
 * form the entry's id.
 */
const SETTINGS_INDEX: readonly { section: string; label: string; keywords: string }[] = [
  { section: 'appearance', label: 'Theme — light, dark or system', keywords: 'dark mode colour scheme' },
  { section: 'appearance', label: 'Accent colour', keywords: 'primary colour theme' },
  { section: 'appearance', label: 'Reduce motion', keywords: 'animation smooth scroll' },
  { section: 'general', label: 'Startup view', keywords: 'open on launch home dashboard default' },
  { section: 'general', label: 'Week starts on', keywords: 'calendar saturday monday sunday' },
  { section: 'general', label: 'Time format', keywords: '24 hour 12 am pm clock' },
  { section: 'general', label: 'Date format', keywords: 'day month order iso' },
  { section: 'general', label: 'Time zone', keywords: 'timezone utc travel' },
  { section: 'focus', label: 'What focus mode takes away', keywords: 'scopes exceptions pages' },
  {
    section: 'notifications',
    label: 'Reminders and notifications',
    keywords: 'alert habit sound background',
  },
  { section: 'data', label: 'Example data', keywords: 'sample load clear demo' },
  { section: 'data', label: 'Storage used', keywords: 'space quota megabytes' },
  { section: 'media', label: 'Audio files Nuvra can read', keywords: 'music revoke forget permission' },
  { section: 'shortcuts', label: 'Keyboard shortcuts', keywords: 'keys hotkeys help' },
  { section: 'profile', label: 'Name and avatar', keywords: 'profile picture display name' },
  {
    section: 'account',
    label: 'Account and log out',
    keywords: 'plan logout sign out session delete',
  },
]

interface PaletteActions {
  /** Opens Home if there is no page id. */
  openPage: (pageId?: string) => void
  openSettings: (section: string) => void
  /**
   * Decides whether the rows of a section appear at all, before any search runs.
   */
  hasSettings: (section: string) => boolean
  newTab: () => void
  toggleSidebar: () => void
  newSpace: () => void
  createPage: (typeId: PageTypeId) => void
  /**
   * Read while the index is built: it sets the wording “Turn focus mode off” or “on”. The index
   * has to be built again after a toggle, or the label would name the wrong direction.
   */
  focusMode: boolean
  toggleFocusMode: () => void
  homeIcon: Icon
  settingsIcon: Icon
  plusIcon: Icon
  sidebarIcon: Icon
  focusIcon: Icon
}

interface IndexOptions {
  spaces: readonly Space[]
  actions: PaletteActions
}

/** Returns all entries for which no rows have to be read. */
export function buildIndex({ spaces, actions }: IndexOptions): PaletteEntry[] {
  const pages = spaces.flatMap((space) =>
    space.pages.map((page): PaletteEntry => {
      // The type may be missing. Then the entry has no type icon, and `trim` removes the space
      // left behind in the keywords, so “Work ” becomes “Work”.
      const type = pageType(page.typeId)
      return {
        id: `page:${page.id}`,
        group: 'Pages',
        label: page.name,
        hint: space.name,
        keywords: `${space.name} ${type?.label ?? ''}`.trim(),
        icon: type?.icon,
        page,
        run: () => actions.openPage(page.id),
      }
    }),
  )
  const settings = SETTINGS_INDEX.filter(({ section }) => actions.hasSettings(section)).map(
    ({ section, label, keywords }): PaletteEntry => ({
      id: `setting:${section}:${label}`,
      group: 'Settings',
      label,
      hint: 'Settings',
      keywords,
      icon: actions.settingsIcon,
      run: () => actions.openSettings(section),
    }),
  )
  // These labels begin with “New”, like “New tab” and “New space”, so the query “new” gives all of
  // them 1000 points. Their order in the array below then decides, which puts Actions before
  // Create.
  const create = PAGE_TYPES.map(({ id, label, icon }): PaletteEntry => ({
    id: `cmd:new:${id}`,
    group: 'Create',
    label: `New ${label} page`,
    keywords: `create add ${label}`,
    icon,
    run: () => actions.createPage(id),
  }))
  // Entries of one group must stay next to each other. The list draws a heading wherever the group
  // differs from that of the row before, so a stray entry would make its heading appear twice for
  // a blank query.
  return [
    { id: 'nav:home', group: 'Pages', label: 'Home', icon: actions.homeIcon, run: () => actions.openPage() },
    ...pages,
    ...settings,
    { id: 'cmd:new-tab', group: 'Actions', label: 'New tab', icon: actions.plusIcon, run: actions.newTab },
    {
      id: 'cmd:toggle-sidebar',
      group: 'Actions',
      label: 'Toggle sidebar',
      hint: 'Ctrl+B',
      icon: actions.sidebarIcon,
      run: actions.toggleSidebar,
    },
    {
      id: 'cmd:new-space',
      group: 'Actions',
      label: 'New space',
      keywords: 'create workspace',
      icon: actions.plusIcon,
      run: actions.newSpace,
    },
    {
      id: 'cmd:focus-mode',
      group: 'Actions',
      label: `Turn focus mode ${actions.focusMode ? 'off' : 'on'}`,
      hint: actions.focusMode ? 'On' : undefined,
      keywords: 'focus mode distraction customise menus hidden',
      icon: actions.focusIcon,
      run: actions.toggleFocusMode,
    },
    ...create,
  ]
}
