import { Lock } from 'lucide-react'
import { useState, type MouseEvent, type ReactNode } from 'react'
import { IconPicker } from '@/components/ui/icons/IconPicker'
import { iconColorStyle, PageIcon } from '@/components/ui/icons/PageIcon'
import { cx } from '@/lib/cx'
import { useCanCustomise } from '@/workspace/focusMode'
import { pageType } from '@/workspace/pageTypes'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page, Space } from '@/workspace/types'

interface PageTitleProps {
  page: Page
  space: Pick<Space, 'name'>
  /** Shown at the end of the row, such as a count. */
  aside?: ReactNode
  /** The tooltip of the "Locked" tag. */
  lockedTitle?: string | undefined
}

export function PageTitle({ page, space, aside, lockedTitle }: PageTitleProps) {
  return (
    <header className="mb-4 flex items-center gap-3.5">
      <TitleIcon page={page} />
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-2 text-label text-muted-foreground">
          <span className="truncate">{space.name}</span>
          {page.locked && <LockedTag title={lockedTitle} />}
        </p>
        {/* The padding makes room for tall letters, which are higher than the line and would be cut off. */}
        <h1 className="-my-1 line-clamp-2 py-1 font-display text-page text-foreground">{page.name}</h1>
      </div>
      {aside && <div className="shrink-0 text-small text-muted-foreground">{aside}</div>}
    </header>
  )
}

export function LockedTag({ title }: { title?: string | undefined }) {
  return (
    <span
      role="status"
      title={title}
      className="inline-flex h-4 shrink-0 items-center gap-1 rounded-pill bg-fill-3 px-1.5 text-tiny font-medium text-soft-foreground"
    >
      <Lock className="size-2.5" />
      Locked
    </span>
  )
}

/** The page's icon. A double click changes it, except in focus mode. */
function TitleIcon({ page }: { page: Page }) {
  const { setPageIcon } = useSpaces()
  const canCustomise = useCanCustomise()
  const [open, setOpen] = useState(false)
  const tileProps = {
    className: 'page-tile size-10',
    style: { color: iconColorStyle(page.icon?.color) },
    children: <PageIcon page={page} typeIcon={pageType(page.typeId)?.icon} className="size-5.5" />,
  }
  if (!canCustomise) return <span {...tileProps} />

  // A keyboard has no double click, so a single press of a key opens the picker.
  const ignoreSingleClick = (event: MouseEvent) => {
    if (!open && event.detail > 0) event.preventDefault()
  }
  return (
    <IconPicker page={page} onPick={(icon) => setPageIcon(page.id, icon)} open={open} onOpenChange={setOpen}>
      <button
        type="button"
        aria-label={`Change icon for ${page.name}`}
        title="Double-click to change the icon"
        onClick={ignoreSingleClick}
        onDoubleClick={() => setOpen(true)}
        {...tileProps}
        className={cx(tileProps.className, 'focus-ring')}
      />
    </IconPicker>
  )
}
