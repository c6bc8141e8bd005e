/*
 * Lists the open tabs in a dialog where the user can switch, close or add one. The parent owns
 * `open`, and the tabs themselves live in `useTabs`, so the list follows each change there.
 * Choosing or adding a tab also closes the dialog, but removing one leaves it open, so several can
 * be removed in a row. At `MAX_TABS` the button for a new tab is disabled.
 */
import { Plus, X } from 'lucide-react'
import { TabIcon } from '@/app/shell/TabIcon'
import { Button } from '@/components/ui/Button'
import { Dialog, DialogContent, DialogTitle } from '@/components/ui/layers/Dialog'
import { cx } from '@/lib/cx'
import { MAX_TABS } from '@/workspace/tabs/strip'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { TouchButton } from './MobileTopBar'

interface TabsSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

export function TabsSheet({ open, onOpenChange }: TabsSheetProps) {
  const { tabs, activeId, setActiveId, closeTab, newTab, titleOf } = useTabs()
  // Returns a click handler that runs the action first and then asks the parent to close the
  // dialog. The handler drops the click event, so `newTab` is called without arguments and does
  // not get the event as one.
  const thenClose = (action: () => void) => () => {
    action()
    onOpenChange(false)
  }
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent showCloseButton={false} aria-describedby={undefined} className="px-2 pt-4">
        <div className="flex items-center justify-between pb-3 pl-3">
          <DialogTitle className="text-section">Open tabs</DialogTitle>
          <Button variant="ghost" size="sm" disabled={tabs.length >= MAX_TABS} onClick={thenClose(newTab)}>
            <Plus />
            New tab
          </Button>
        </div>
        <ul className="max-h-[60dvh] overflow-y-auto">
          {tabs.map((tab) => {
            // Used twice: as the visible text, which is cut after two lines, and in full in the
            // name of the close button, so that these buttons can be told apart by ear.
            const title = titleOf(tab)
            const active = tab.id === activeId
            return (
              <li key={tab.id} className={cx('flex items-center rounded-control', active && 'bg-fill-3')}>
                <button
                  type="button"
                  aria-current={active ? 'true' : undefined}
                  onClick={thenClose(() => setActiveId(tab.id))}
                  className={cx(
                    'flex h-11 min-w-0 flex-1 items-center gap-3 rounded-control px-3 text-left text-body focus-ring -outline-offset-2',
                    active && 'font-semibold',
                  )}
                >
                  <TabIcon tab={tab} className="size-4.5 shrink-0" />
                  <span className="line-clamp-2 leading-4.5">{title}</span>
                </button>
                <TouchButton label={`Close ${title}`} onClick={() => closeTab(tab.id)}>
                  <X className="size-4" />
                </TouchButton>
              </li>
            )
          })}
        </ul>
      </DialogContent>
    </Dialog>
  )
}
