/*
 * Shows the open tabs as a strip that scrolls sideways, with a button for a new tab at its end.
 * The tabs and the active id come from `useTabs`, while `useTabDrag` supplies the strip's ref and
 * the props that each tab needs for dragging. Choosing or adding a tab first changes the shared
 * state and then calls `onChosen`, whereas closing one does not call it.
 */
import { Plus, X } from 'lucide-react'
import { useId, type KeyboardEvent } from 'react'
import { IconButton } from '@/components/ui/IconButton'
import { cx } from '@/lib/cx'
import { MAX_TABS } from '@/workspace/tabs/strip'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Tab } from '@/workspace/tabs/strip'
import { TabIcon } from './TabIcon'
import { useTabDrag } from './useTabDrag'

/** The arrow keys move the focus from tab to tab, but do not open them. */
function moveAmongTabs({ key, target, currentTarget }: KeyboardEvent) {
  // Undefined for other keys, which are then left alone.
  const step = { ArrowRight: 1, ArrowLeft: -1 }[key]
  const tabs = [...currentTarget.querySelectorAll<HTMLElement>('[role=tab]')]
  // The result is -1 when the key was pressed on a close button or on the button for a new tab,
  // and the focus then stays.
  const at = tabs.findIndex((tab) => tab === target)
  // There is no wrapping. With three tabs, ArrowRight on the last one looks up `tabs[3]`, finds
  // nothing and keeps the focus.
  if (step && at >= 0) tabs[at + step]?.focus()
}

/** The open tabs, and the button for a new one. A focus session shows a second tab bar. */
export function TabBar({ onChosen }: { onChosen?: () => void }) {
  const { tabs, activeId, setActiveId, closeTab, newTab, titleOf } = useTabs()
  const { strip, draggingId, tabProps } = useTabDrag(onChosen)
  const full = tabs.length >= MAX_TABS
  // Two tab bars can show the same tabs at once, so the tab's id alone would not be unique in the
  // document.
  const stripId = useId()
  // Used for both `aria-owns` and the tab's `id`, which must match for the empty tablist to own
  // its tabs.
  const elementId = (tab: Tab) => `${stripId}${tab.id}`

  return (
    <div
      ref={strip}
      onKeyDown={moveAmongTabs}
      className="flex min-w-0 flex-1 [scrollbar-width:none] items-center gap-0.5 self-stretch overflow-x-auto px-1.5 [&::-webkit-scrollbar]:hidden"
    >
      {/* A `tablist` may contain only tabs, not their close buttons. So it is empty, and refers to the tabs by id. */}
      <div
        role="tablist"
        aria-label="Open tabs"
        aria-owns={tabs.map(elementId).join(' ')}
        className="contents"
      />
      {tabs.map((tab) => {
        const active = tab.id === activeId
        // Its length also sets the preferred width: 20 characters ask for 17ch + 4rem, kept
        // between 9.5rem and 16rem. When the strip is crowded, a tab may still shrink to its
        // minimum width.
        const title = titleOf(tab)
        return (
          <div
            key={tab.id}
            {...tabProps(tab.id)}
            onAuxClick={(event) => event.button === 1 && closeTab(tab.id)}
            // Longer titles get more space, if there is any.
            style={{ flexBasis: `clamp(9.5rem, ${0.85 * title.length}ch + 4rem, 16rem)` }}
            className={cx(
              'group @container relative h-7.5 min-w-16 shrink touch-none rounded-control text-small',
              active ? 'text-foreground' : 'text-soft-foreground hover:bg-fill-2 hover:text-foreground',
              active && (draggingId === tab.id ? 'lifted' : 'bg-background ring-1 ring-border'),
            )}
          >
            <button
              type="button"
              role="tab"
              data-name
              id={elementId(tab)}
              aria-selected={active}
              title={title}
              onClick={() => {
                setActiveId(tab.id)
                onChosen?.()
              }}
              className={cx(
                'flex size-full items-center gap-2 rounded-control pr-2 pl-2.25 text-left text-small focus-ring -outline-offset-2 group-hover:pr-6.5 has-[+:focus-visible]:pr-6.5',
                active && 'font-medium @min-[7rem]:pr-6.5',
              )}
            >
              <TabIcon tab={tab} className="size-4 shrink-0" />
              <span className="truncate">{title}</span>
            </button>
            <button
              type="button"
              aria-label={`Close ${title}`}
              onPointerDown={(event) => event.stopPropagation()}
              onClick={() => closeTab(tab.id)}
              className={cx(
                'absolute inset-y-1.25 right-1.25 grid w-5 place-items-center rounded-check text-muted-foreground opacity-0 focus-ring outline-offset-0 group-hover:opacity-100 hover:bg-fill-3 hover:text-foreground focus-visible:opacity-100',
                active && '@min-[7rem]:opacity-100',
              )}
            >
              <X className="size-3.5" />
            </button>
          </div>
        )
      })}
      <IconButton
        size="md"
        label="New tab"
        title={full ? `${MAX_TABS} tabs open — close one to open another` : 'New tab'}
        disabled={full}
        onClick={() => {
          // Cannot go past `MAX_TABS` from here, because the button is disabled once the strip is
          // full.
          newTab()
          onChosen?.()
        }}
      >
        <Plus />
      </IconButton>
    </div>
  )
}
