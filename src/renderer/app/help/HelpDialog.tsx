/*
 * Shows a dialog of buttons that open a place in the app and start the tour with the same id.
 * `useTours` builds the list during render from three fixed places and one entry for each page
 * type, using the user's spaces and the active tab. An entry without `go` becomes a disabled
 * button that shows its `missing` text instead. The dialog keeps no state of its own: the parent
 * owns `open`, and both kinds of button close it through `onOpenChange`.
 */
import { Eye, House, Keyboard } from 'lucide-react'
import { startTour } from '@/app/tips/seenTips'
import { Button } from '@/components/ui/Button'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import type { Icon } from '@/lib/menu'
import { PAGE_TYPES, QUICK_CAPTURE } from '@/workspace/pageTypes'
import { CAPTURE_ROUTE, HOME_ROUTE } from '@/workspace/routes'
import { useSettingsDialog } from '@/workspace/settingsDialogs'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'

interface Tour {
  id: string
  label: string
  icon: Icon
  /** Opens the place. Undefined if there is no such page yet. */
  go?: (() => void) | undefined
  /**
   * Why the place cannot be opened, as tooltip and second line of the button. Set only for entries
   * without `go`.
   */
  missing?: string | undefined
  /** Whether the page is already open. */
  current?: boolean
}

interface HelpDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Lets the user see the tips of any page or feature again. Opens that place first. */
export function HelpDialog({ open, onOpenChange }: HelpDialogProps) {
  const { openSettings } = useSettingsDialog()
  const tours = useTours()
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="md:max-w-md">
        <DialogHeader>
          <DialogTitle className="pr-6">Take a tour</DialogTitle>
          <DialogDescription>
            Pick a page or feature. We will open it and walk you through it in a few short steps.
          </DialogDescription>
        </DialogHeader>
        <div className="grid grid-cols-2 gap-2">
          {tours.map(({ id, label, icon: Glyph, go, missing, current }) => (
            <button
              key={id}
              type="button"
              title={missing}
              disabled={!go}
              aria-current={current ? 'page' : undefined}
              onClick={() => {
                // The tour is requested last, after the dialog was told to close and the place to
                // open. `go` is optional only for the type here, as a button without it is
                // disabled.
                onOpenChange(false)
                go?.()
                startTour(id)
              }}
              className="flex min-h-11 items-center gap-2.5 rounded-control border border-border px-3 py-1.5 text-left text-small font-medium focus-ring transition-colors hover:border-border-strong hover:bg-fill-2 disabled:opacity-50 disabled:hover:border-border disabled:hover:bg-transparent"
            >
              <Glyph className="size-4 shrink-0 text-muted-foreground" />
              <span className="min-w-0">
                {label}
                {missing && (
                  <span className="block text-label font-normal text-muted-foreground">{missing}</span>
                )}
              </span>
            </button>
          ))}
        </div>
        <Button
          variant="link"
          size="sm"
          className="mt-3 px-0"
          onClick={() => {
            // Closes this dialog first, so that it does not stay open together with the settings.
            onOpenChange(false)
            openSettings('shortcuts')
          }}
        >
          <Keyboard />
          Keyboard shortcuts
        </Button>
      </DialogContent>
    </Dialog>
  )
}

function useTours(): Tour[] {
  const { spaces } = useSpaces()
  const { active, openPage, openPath } = useTabs()
  // Keeps the order of the spaces and of the pages in them, which decides the page that `find`
  // picks below.
  const pages = spaces.flatMap((space) => space.pages)
  // Focus mode has no place to open. Its `go` does nothing but must exist, or the button would be
  // disabled.
  return [
    { id: 'home', label: 'Welcome to Nuvra', icon: House, go: () => openPath(HOME_ROUTE) },
    { id: 'focus-mode', label: 'Focus mode', icon: Eye, go: () => undefined },
    {
      id: 'quick-capture',
      label: 'Quick Capture',
      icon: QUICK_CAPTURE.icon,
      go: () => openPath(CAPTURE_ROUTE),
    },
    ...PAGE_TYPES.map(({ id, label, icon }) => {
      // With two pages of a type, the button stands for the first. While the second is open,
      // `current` is false and a click leads to the first.
      const first = pages.find(({ typeId }) => typeId === id)
      return first
        ? { id, label, icon, go: () => openPage(first.id), current: first.id === active.pageId }
        : { id, label, icon, missing: `No ${label} page yet` }
    }),
  ]
}
