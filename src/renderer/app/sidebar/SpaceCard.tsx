/*
 * Draws one space as a card, with a header that opens and closes it and the list of its pages
 * below. The open state lives in the shared `expansion`, while renaming, menu entries and dialogs
 * come from a single `useSpaceControls` call per card. The result of that call is handed on to the
 * action buttons, so the context menu and the buttons act on the same state. During a rename, the
 * name input takes the place of the header's button and actions. Dragging is run by the parent,
 * whose props are merely spread here.
 */
import { ChevronDown, Plus, Star } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { ActionsButton, ContextActions } from '@/components/ui/layers/menu'
import { cx } from '@/lib/cx'
import type { HandleProps } from '@/lib/input/useReorderDrag'
import { useCanCreate, useCanCustomise } from '@/workspace/focusMode'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Space } from '@/workspace/types'
import type { Expansion } from './expansion'
import { NameInput } from '@/components/ui/fields/NameInput'
import { PageList } from './PageList'
import { DragHandle, IconAction } from './rows'
import { useSpaceControls } from './useSpaceControls'

interface SpaceCardProps {
  space: Space
  expansion: Expansion
  /**
   * Applies until the user has opened or closed this space. `isOpen` and `toggle` must get the
   * same value, or the first click would start from a state that is not the one on screen.
   */
  defaultOpen: boolean
  /** Only for a space that was just created: the card asks for its name, and then calls this. */
  onNaming?: (() => void) | undefined
  dragging?: boolean | undefined
  /**
   * Spread on the outermost element, not on the bordered section, so a drag moves the card
   * together with its bottom padding.
   */
  itemProps?: object | undefined
  /** Only where the card can be dragged. */
  handleProps?: HandleProps | undefined
}

export function SpaceCard({
  space,
  expansion,
  defaultOpen,
  onNaming,
  dragging,
  itemProps,
  handleProps,
}: SpaceCardProps) {
  const { active } = useTabs()
  const canCustomise = useCanCustomise()
  const controls = useSpaceControls(space, expansion)
  // Set by both the context menu and the actions button. While either is open, the header stays
  // highlighted and the buttons stay visible, even if the pointer has left the card for the menu.
  const [menuOpen, setMenuOpen] = useState(false)
  const open = expansion.isOpen(space.id, defaultOpen)
  // While this is set, the context menu is disabled as well, so its entries cannot be chosen in
  // the middle of a rename.
  const { renaming } = controls
  // An effect event sees the latest `controls` and `onNaming` without being a dependency of the
  // effect. `controls` is a new object on each render, so listing it would run the effect each
  // time.
  const startNaming = useEffectEvent(() => {
    controls.startRenaming()
    // This tells the owner that the request was taken up, and the owner then withdraws the
    // callback. The input stays, because the rename is held in `controls` and no longer depends on
    // the prop.
    onNaming?.()
  })
  // Reduced to a boolean so that a new callback function does not count as a new request. For a
  // new space it goes from true, which starts the rename, to false once the callback is withdrawn,
  // and that second run of the effect does nothing.
  const unnamed = onNaming !== undefined
  useEffect(() => {
    if (unnamed) startNaming()
  }, [unnamed])

  return (
    // Padding, not a gap: while a card is dragged, its neighbours move by its whole height.
    <div {...itemProps} className={cx('pb-2', dragging && 'relative z-10')}>
      <section
        data-space-card
        aria-label={space.name}
        className={cx(
          'group/card relative rounded-box border border-border bg-(--ground) [--ground:var(--background)]',
          dragging && 'lifted border-transparent [--ground:var(--popover)]',
        )}
      >
        <ContextActions
          items={controls.menu()}
          disabled={!!renaming || !canCustomise}
          onOpenChange={setMenuOpen}
        >
          <header
            data-tour="space"
            className={cx(
              'relative flex h-9 items-center rounded-t-[10px] pl-2.25',
              !open && 'rounded-b-[10px]',
              menuOpen && 'bg-fill-2',
            )}
          >
            {renaming ? (
              <NameInput {...renaming} className="mr-1 h-7 flex-1 px-2 text-small font-semibold" />
            ) : (
              <>
                <button
                  type="button"
                  autoFocus={controls.takesFocus}
                  aria-expanded={open}
                  onClick={() => expansion.toggle(space.id, defaultOpen)}
                  onDoubleClick={canCustomise ? controls.startRenaming : undefined}
                  className="flex h-full min-w-0 flex-1 items-center gap-1.5 rounded-control pr-2.5 text-left focus-ring -outline-offset-2"
                >
                  <ChevronDown
                    className={cx('size-3.5 shrink-0 text-muted-foreground', !open && '-rotate-90')}
                  />
                  {space.favorite && (
                    <Star className="size-2.75 shrink-0 fill-current text-muted-foreground" />
                  )}
                  <span className="min-w-0 flex-1 truncate text-small font-semibold">{space.name}</span>
                  <span className="text-label text-muted-foreground tabular-nums">{space.pages.length}</span>
                </button>
                <CardActions space={space} controls={controls} menuOpen={menuOpen} onMenu={setMenuOpen} />
              </>
            )}
          </header>
        </ContextActions>
        {handleProps && <DragHandle name={space.name} handleProps={handleProps} className="left-0 h-9" />}
        {open && (
          <div className="border-t border-border p-1">
            {space.pages.length > 0 ? (
              <PageList spaceId={space.id} pages={space.pages} activePageId={active.pageId} />
            ) : (
              <p className="py-1.5 pl-2.25 text-small text-muted-foreground">
                No pages yet — use + to add one.
              </p>
            )}
          </div>
        )}
        {controls.dialogs}
      </section>
    </div>
  )
}

interface CardActionsProps {
  space: Space
  /**
   * Must be the card's own controls. Another call of the hook would have separate state, and its
   * dialogs would not be rendered, so `startCreating` would show nothing.
   */
  controls: ReturnType<typeof useSpaceControls>
  menuOpen: boolean
  onMenu: (open: boolean) => void
}

/** The buttons cover the page count while the pointer or the keyboard focus is on the card. */
function CardActions({ space, controls, menuOpen, onMenu }: CardActionsProps) {
  const { toggleFavorite } = useSpaces()
  // Creating and customising are separate permissions, so either button can be missing without the
  // other. The star is shown regardless of both.
  const canCreate = useCanCreate()
  const canCustomise = useCanCustomise()
  return (
    <span
      className={cx(
        'absolute right-1 flex gap-px bg-(--ground) pl-1 opacity-0 group-hover/card:opacity-100 group-has-focus-visible/card:opacity-100 pointer-coarse:opacity-100',
        menuOpen && 'opacity-100',
      )}
    >
      <IconAction
        icon={Star}
        label={`${space.favorite ? 'Unstar' : 'Star'} ${space.name}`}
        active={space.favorite}
        onClick={() => toggleFavorite(space.id)}
      />
      {canCreate && (
        <IconAction icon={Plus} label={`Add a page to ${space.name}`} onClick={controls.startCreating} />
      )}
      {canCustomise && (
        <ActionsButton
          items={controls.menu()}
          label={`Actions for ${space.name} space`}
          onOpenChange={onMenu}
        />
      )}
    </span>
  )
}
