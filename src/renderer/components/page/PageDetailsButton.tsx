/*
 * Builds the menu behind a page's details button from up to four groups: undo and redo, the page's
 * actions, the lock, and the actions on its rows. History and row data are optional, and their
 * entries are left out until the caller passes them. In focus mode the list shrinks to undo, redo
 * and opening a new tab. Deleting goes through a confirmation dialog kept next to the menu, unless
 * the caller supplies its own handler.
 */
import { Download, Lock, LockOpen, Redo2, Sparkles, Trash2, Undo2, Upload } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { ConfirmDialog } from '@/components/ui/layers/ConfirmDialog'
import { ActionsButton } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import type { MenuItems } from '@/lib/menu'
import { useCanCustomise } from '@/workspace/focusMode'
import type { HistoryStatus } from '@/workspace/historyStore'
import { usePageActions, type PageActionOptions } from '@/workspace/pageActions'
import { HOME_ROUTE } from '@/workspace/routes'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'
import { bannerItemStyles } from './banner/bannerStyles'

export interface PageMenuHistory extends HistoryStatus {
  onUndo: () => void
  onRedo: () => void
}

/** The menu's entries for the rows of a page. The page passes them once its rows are loaded. */
export interface PageMenuData {
  /**
   * Needed for the fill entry, together with `onFill`. A page with rows doesn't offer it.
   */
  isEmpty: boolean
  /** At least one row is an example row. */
  hasSamples: boolean
  /** The file format for export and import; CSV by default. */
  format?: 'CSV' | 'JSON' | undefined
  /**
   * An entry whose callback is missing is left out of the menu, not shown as disabled.
   */
  onFill?: (() => void) | undefined
  onClear?: (() => void) | undefined
  onExport?: (() => void) | undefined
  onImport?: (() => void) | undefined
}

interface PageDetailsButtonProps extends PageActionOptions {
  page: Page
  history?: PageMenuHistory | undefined
  data?: PageMenuData | undefined
}

export function PageDetailsButton({ page, history, data, onDelete, ...options }: PageDetailsButtonProps) {
  const { togglePageLock, deletePage } = useSpaces()
  const navigate = useNavigate()
  const canCustomise = useCanCustomise()
  const [asking, setAsking] = useState(false)
  // A caller's `onDelete` replaces the dialog completely: nothing else sets `asking` to true, so
  // the caller must then do the confirming and the deleting.
  const pageActions = usePageActions(page.id, { ...options, onDelete: onDelete ?? (() => setAsking(true)) })

  // With the label "delete task" the entry reads "Undo delete task"; with null it is just "Undo".
  // An unavailable step stays in the menu, disabled, so the entries keep their places.
  const step = (name: 'Undo' | 'Redo', can: boolean, label: string | null, onSelect: () => void) => ({
    id: name.toLowerCase(),
    label: label ? `${name} ${label}` : name,
    icon: name === 'Undo' ? Undo2 : Redo2,
    disabled: !can,
    onSelect,
  })
  const steps = history
    ? [
        step('Undo', history.canUndo, history.undoLabel, history.onUndo),
        step('Redo', history.canRedo, history.redoLabel, history.onRedo),
      ]
    : []
  // The page is open in this tab already.
  const actions = pageActions()
    .filter(({ id }) => id !== 'open')
    .map((item) => (item.id === 'open-new' ? { ...item, separatorBefore: steps.length > 0 } : item))

  // The actions are filtered by id here, so a new page action stays hidden in focus mode until its
  // id is allowed.
  const items: MenuItems = canCustomise
    ? [...steps, ...actions, lockItem(page, togglePageLock), ...dataItems(data, page.locked)]
    : [...steps, ...actions.filter(({ id }) => id === 'open-new')]

  return (
    <>
      <ActionsButton
        items={items}
        align="end"
        label={`Page details for ${page.name}`}
        className={cx(bannerItemStyles, 'size-7')}
      />
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title={`Delete "${page.name}"?`}
        description="This page and everything on it will be removed. There is no undo yet."
        confirmLabel="Delete page"
        onConfirm={() => {
          // Replacing the history entry keeps the Back button from returning to the address of the
          // deleted page.
          deletePage(page.id)
          void navigate(HOME_ROUTE, { replace: true })
        }}
      />
    </>
  )
}

/**
 * Unlike the row entries, this one stays enabled on a locked page, because it is also the way to
 * unlock it.
 */
const lockItem = ({ id, locked }: Page, toggle: (pageId: string) => void) => ({
  id: 'lock',
  label: locked ? 'Unlock page' : 'Lock page',
  icon: locked ? LockOpen : Lock,
  separatorBefore: true,
  onSelect: () => toggle(id),
})

/**
 * A lock disables the entries that change rows (import, fill and clear), while export stays
 * available. No data gives an empty list, so nothing is added after the lock entry.
 */
function dataItems(data: PageMenuData | undefined, locked: boolean): MenuItems {
  if (!data) return []
  const { isEmpty, hasSamples, format = 'CSV', onFill, onClear, onExport, onImport } = data
  // A condition that fails leaves false or undefined in the list, which the menu has to skip. The
  // separator belongs to the export entry, so without `onExport` this group isn't set apart from
  // the lock.
  return [
    onExport && {
      id: 'export',
      label: `Export as ${format}`,
      icon: Download,
      separatorBefore: true,
      onSelect: onExport,
    },
    onImport && {
      id: 'import',
      label: `Import from ${format}`,
      icon: Upload,
      disabled: locked,
      onSelect: onImport,
    },
    isEmpty &&
      onFill && {
        id: 'fill',
        label: 'Fill with example data',
        icon: Sparkles,
        disabled: locked,
        onSelect: onFill,
      },
    hasSamples &&
      onClear && {
        id: 'clear',
        label: 'Clear example data',
        icon: Trash2,
        danger: true,
        disabled: locked,
        onSelect: onClear,
      },
  ]
}
