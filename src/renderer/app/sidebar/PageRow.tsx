/*
 * Draws one page as a sidebar row that opens it, with an icon, a name that can be edited in place,
 * a menu and a question before deletion. The menu entries come from `usePageActions`. Those for
 * renaming, the icon and deletion only set local state here, which brings up the text field, the
 * picker or the dialog. The changes themselves go through the spaces provider, and the row shows
 * whatever the `page` prop then holds.
 */
import { Star } from 'lucide-react'
import { useState, type MouseEvent } from 'react'
import { LIMITS } from '../../../shared/limits.ts'
import { ConfirmDialog } from '@/components/ui/layers/ConfirmDialog'
import { IconPicker } from '@/components/ui/icons/IconPicker'
import { ActionsButton, ContextActions } from '@/components/ui/layers/menu'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { cx } from '@/lib/cx'
import type { HandleProps } from '@/lib/input/useReorderDrag'
import { useCanCustomise, useCanEdit } from '@/workspace/focusMode'
import { keepItems, PAGE_NAVIGATION_ACTIONS, usePageActions } from '@/workspace/pageActions'
import { pageType } from '@/workspace/pageTypes'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Page } from '@/workspace/types'
import { NameInput, useRenaming } from '@/components/ui/fields/NameInput'
import { DragHandle, rowClass } from './rows'

interface PageRowProps {
  page: Page
  active: boolean
  /** The name of the page's space, shown before its own name. */
  prefixLabel?: string | undefined
  /** False where every page has a star. */
  showStar?: boolean | undefined
  dragging?: boolean | undefined
  /**
   * Spread onto the list item, also while the name is being edited, so the drag hook's props stay
   * on the row in both forms.
   */
  itemProps?: object | undefined
  /** Only where the row can be dragged. */
  handleProps?: HandleProps | undefined
}

/**
 * The click handler sits on the list item, and the name button has none of its own. A click on the
 * button, or Enter, which the browser turns into a click, bubbles up and opens the page. A control
 * in the row that should not open it must stop its clicks.
 */
export function PageRow({
  page,
  active,
  prefixLabel,
  showStar = true,
  dragging,
  itemProps,
  handleProps,
}: PageRowProps) {
  const { renamePage, deletePage } = useSpaces()
  const { openPage } = useTabs()
  const canCustomise = useCanCustomise()
  // Covers the icon button and renaming by double click, while `canCustomise` decides how much of
  // the menu is offered.
  const canEdit = useCanEdit()
  const { renaming, startRenaming, endRenaming, takesFocus } = useRenaming()
  // Held by the row and not by `RowIcon`, because the menu entry opens the picker too.
  const [iconOpen, setIconOpen] = useState(false)
  // Set by both the context menu and the actions button. It keeps the row highlighted and the
  // button visible when the pointer has moved off the row into the menu.
  const [menuOpen, setMenuOpen] = useState(false)
  const [confirming, setConfirming] = useState(false)
  const actions = usePageActions(page.id, {
    onRename: startRenaming,
    onChangeIcon: () => setIconOpen(true),
    onDelete: () => setConfirming(true),
  })
  const items = canCustomise ? actions() : keepItems(actions(), PAGE_NAVIGATION_ACTIONS)

  if (renaming) {
    // The input " Diary " is saved as "Diary". A blank or unchanged name sends no request, but the
    // field closes in each case.
    const commit = (text: string) => {
      const name = text.trim()
      if (name && name !== page.name) renamePage(page.id, name)
      endRenaming()
    }
    return (
      <li {...itemProps}>
        <NameInput
          name={page.name}
          limit={LIMITS.name}
          onCommit={commit}
          onCancel={endRenaming}
          className="h-8 w-full px-2.25 text-row in-data-space-card:h-7.5"
        />
      </li>
    )
  }
  // The dialog stands beside the list item, not inside it. React events bubble through the
  // component tree, even out of a portal, so a click on its buttons could otherwise open the page.
  return (
    <>
      <ContextActions items={items} onOpenChange={setMenuOpen}>
        <li
          {...itemProps}
          onClick={() => openPage(page.id)}
          onDoubleClick={canEdit ? startRenaming : undefined}
          className={cx(
            rowClass(active, menuOpen || iconOpen),
            'group/row relative outline-2 -outline-offset-2 outline-transparent pointer-coarse:pr-9 keyboard:has-[[data-name]:focus-visible]:outline-primary',
            dragging && 'lifted [--row:var(--popover)]!',
          )}
        >
          {handleProps && <DragHandle name={page.name} handleProps={handleProps} className="h-full" />}
          <RowIcon page={page} canEdit={canEdit} open={iconOpen} onOpenChange={setIconOpen} />
          <button
            type="button"
            data-name
            autoFocus={takesFocus}
            title={prefixLabel ? `${prefixLabel} / ${page.name}` : page.name}
            aria-current={active ? 'page' : undefined}
            className="flex min-w-0 flex-1 text-left outline-none"
          >
            {prefixLabel && (
              // A long space name leaves half of the row to the name of the page.
              <span className="flex max-w-1/2 shrink-0 font-normal whitespace-pre text-muted-foreground">
                <span className="truncate">{prefixLabel}</span>
                {' / '}
              </span>
            )}
            <span className="line-clamp-2">{page.name}</span>
          </button>
          {page.favorite && showStar && <Star className="size-2.75 shrink-0 fill-current text-faint" />}
          {/* Covers the end of the row in the row's own colour, so that the name does not move. */}
          <span
            className={cx(
              'absolute right-1 flex rounded-menu bg-(--ground) opacity-0 group-hover/row:opacity-100 group-has-focus-visible/row:opacity-100 pointer-coarse:opacity-100',
              menuOpen && 'opacity-100',
            )}
          >
            <ActionsButton
              items={items}
              label={`Actions for ${page.name}`}
              onOpenChange={setMenuOpen}
              className="bg-(--row)"
            />
          </span>
        </li>
      </ContextActions>
      <ConfirmDialog
        open={confirming}
        onOpenChange={setConfirming}
        title={`Delete “${page.name}”?`}
        description="This page and everything on it will be removed. There is no undo yet."
        confirmLabel="Delete page"
        onConfirm={() => deletePage(page.id)}
      />
    </>
  )
}

interface RowIconProps {
  page: Page
  canEdit: boolean
  open: boolean
  onOpenChange: (open: boolean) => void
}

/**
 * Without the right to edit, the icon is no button, and a click on it opens the page like the rest
 * of the row.
 */
function RowIcon({ page, canEdit, open, onOpenChange }: RowIconProps) {
  const { setPageIcon } = useSpaces()
  const icon = (
    <PageIcon page={page} typeIcon={pageType(page.typeId)?.icon} className="size-4 text-muted-foreground" />
  )
  if (!canEdit) return icon
  // Needed for both events: a click that bubbled up would open the page, and a double click would
  // start renaming.
  const stop = (event: MouseEvent) => event.stopPropagation()
  return (
    <IconPicker
      page={page}
      onPick={(next) => setPageIcon(page.id, next)}
      open={open}
      onOpenChange={onOpenChange}
    >
      <button
        type="button"
        aria-label={`Change icon for ${page.name}`}
        onClick={stop}
        onDoubleClick={stop}
        className="-m-1 grid size-6 shrink-0 place-items-center rounded-menu focus-ring -outline-offset-2 transition-colors hover:bg-fill-2"
      >
        {icon}
      </button>
    </IconPicker>
  )
}
