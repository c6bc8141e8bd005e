/*
 * Shows the way from the home page to what is open: a home button, then the space, the page and
 * any further crumbs, each after a chevron. The crumbs are first gathered into one list, and their
 * position in it decides which one is the current page. Text is cut off with an ellipsis where the
 * row is too narrow.
 */
import { ChevronRight, House } from 'lucide-react'
import { Fragment } from 'react'
import { cx } from '@/lib/cx'
import { HOME_ROUTE } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Page, Space } from '@/workspace/types'
import { bannerItemStyles } from './banner/bannerStyles'

interface Crumb {
  id: string
  label: string
  /**
   * Without this, the crumb is plain text wherever it stands.
   */
  onClick?: (() => void) | undefined
}

interface BreadcrumbsProps {
  space?: Pick<Space, 'name'> | undefined
  page?: Pick<Page, 'id' | 'name'> | undefined
  /** Crumbs below the page, such as the open note. */
  extra?: readonly Crumb[] | undefined
}

/**
 * Flex items don't shrink below their content by default; the minimum width of 0 lets long names
 * be truncated.
 */
const crumbStyles = 'min-w-0 truncate rounded-check'
/**
 * If the breadcrumbs don't fit, the name of the space is shortened first, down to two letters. Short names stay whole:
 * they may be narrower than two letters with an ellipsis.
 */
const spaceStyles = (name: string) => (name.length > 5 ? 'min-w-[2.5em] shrink-9999' : 'shrink-0')
const linkStyles = 'focus-ring transition-colors hover:text-foreground in-[[data-banner]]:hover:text-white'

export function Breadcrumbs({ space, page, extra = [] }: BreadcrumbsProps) {
  const { openPage, openPath } = useTabs()
  // The ids become React keys, so those in extra must differ from each other, from the page's id
  // and from "space".
  const crumbs: Crumb[] = [
    // A space has no page to link to.
    ...(space ? [{ id: 'space', label: space.name }] : []),
    ...(page ? [{ id: page.id, label: page.name, onClick: () => openPage(page.id) }] : []),
    ...extra,
  ]
  return (
    <nav
      aria-label="Breadcrumb"
      className={cx(
        bannerItemStyles,
        'flex max-w-full min-w-0 items-center gap-1.5 in-[[data-banner]]:px-2.5',
      )}
    >
      <button
        type="button"
        title="Home"
        aria-label="Home"
        onClick={() => openPath(HOME_ROUTE)}
        className={cx('fingertip shrink-0 rounded-check', linkStyles)}
      >
        <House className="size-4" />
      </button>
      {crumbs.map((crumb, index) => {
        // The last crumb is never a link, even with a handler. In Work / Tasks, Tasks is text;
        // with an open note after it, Tasks becomes a link.
        const last = index === crumbs.length - 1
        return (
          <Fragment key={crumb.id}>
            <ChevronRight aria-hidden className="size-3 shrink-0 opacity-60" />
            {crumb.onClick && !last ? (
              <button type="button" onClick={crumb.onClick} className={cx(crumbStyles, linkStyles)}>
                {crumb.label}
              </button>
            ) : (
              <span
                aria-current={last ? 'page' : undefined}
                className={cx(
                  crumbStyles,
                  last
                    ? 'font-medium text-foreground in-[[data-banner]]:text-white'
                    : spaceStyles(crumb.label),
                )}
              >
                {crumb.label}
              </span>
            )}
          </Fragment>
        )
      })}
    </nav>
  )
}
