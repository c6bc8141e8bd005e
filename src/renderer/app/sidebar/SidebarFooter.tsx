/*
 * Renders the bar at the bottom of the sidebar: an account button whose menu opens upwards, and a
 * switch for focus mode. Two local flags say whether the help dialog and the log-out confirmation
 * are open. Their menu entries set a flag to true, and each dialog gets the matching setter as
 * `onOpenChange`, so it can close itself. The download and quit entries depend on the platform, so
 * the length of the menu varies.
 */
import { capabilities, openDesktopDownload, useQuit } from '@platform'
import { ChevronsUpDown, CircleQuestionMark, Download, LogOut, Power, Settings } from 'lucide-react'
import { useState } from 'react'
import { LogOutConfirm } from '@/components/ui/layers/LogOutConfirm'
import { ActionsMenu } from '@/components/ui/layers/menu'
import { Switch } from '@/components/ui/fields/Switch'
import { UserAvatar } from '@/components/ui/UserAvatar'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'
import { displayName, initialOf, useMe } from '@/lib/server/account'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import type { MenuItems } from '@/lib/menu'
import { useFocusMode } from '@/workspace/focusMode'
import { useSettingsDialog } from '@/workspace/settingsDialogs'

/**
 * The import sits inside a function, so loading the sidebar does not load the help code with it.
 */
const HelpDialog = lazyDialog('The help', async () => (await import('@/app/help/HelpDialog')).HelpDialog)

export function SidebarFooter() {
  const { settings } = useAppSettings()
  const { focusMode, setFocusMode } = useFocusMode()
  const { openSettings } = useSettingsDialog()
  const { data: me } = useMe()
  const [loggingOut, setLoggingOut] = useState(false)
  const [helpOpen, setHelpOpen] = useState(false)
  // `||` also replaces an empty name, which `??` would let through. The avatar's initial is taken
  // from the same value, so it always agrees with the name beside it.
  const name = displayName(me) || 'You'
  const quit = useQuit()
  // An entry that does not apply becomes a falsy value in the array instead of being left out, so
  // code that walks `items` must skip such values.
  const items: MenuItems = [
    { id: 'settings', label: 'Settings', icon: Settings, onSelect: () => openSettings() },
    { id: 'help', label: 'Help', icon: CircleQuestionMark, onSelect: () => setHelpOpen(true) },
    capabilities.desktopDownload && {
      id: 'desktop',
      label: 'Get desktop',
      icon: Download,
      separatorBefore: true,
      onSelect: openDesktopDownload,
    },
    {
      id: 'log-out',
      label: 'Log out',
      icon: LogOut,
      separatorBefore: true,
      // Nothing is logged out yet: this only opens the confirmation at the end of the footer.
      onSelect: () => setLoggingOut(true),
    },
    quit && { id: 'quit', label: 'Quit Nuvra', icon: Power, onSelect: quit },
  ]
  return (
    <footer className="flex h-13 shrink-0 items-center gap-2 border-t border-border pr-3.5 pl-2.5">
      <ActionsMenu items={items} side="top" align="start">
        <button
          type="button"
          data-tour="account"
          className="flex h-9 min-w-0 items-center gap-2 rounded-control px-1.5 text-small font-medium focus-ring -outline-offset-2 transition-colors hover:bg-fill-2 data-[state=open]:bg-fill-3"
        >
          <UserAvatar
            avatar={settings.avatar}
            initial={initialOf(name)}
            className="size-6"
            textClassName="text-label"
          />
          <span className="truncate">{name}</span>
          <ChevronsUpDown className="size-3 shrink-0 text-muted-foreground" />
        </button>
      </ActionsMenu>
      <label className="ml-auto flex shrink-0 items-center gap-2 text-small text-muted-foreground">
        Focus
        <Switch size="sm" aria-label="Focus Mode" checked={focusMode} onCheckedChange={setFocusMode} />
      </label>
      <HelpDialog open={helpOpen} onOpenChange={setHelpOpen} />
      <LogOutConfirm open={loggingOut} onOpenChange={setLoggingOut} />
    </footer>
  )
}
