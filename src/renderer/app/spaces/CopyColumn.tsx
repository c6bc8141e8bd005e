/*
 * Shows a searchable list of the existing pages and, once one is chosen, options for what the copy
 * takes along. The parent owns the chosen page and the options, while this code holds the search
 * text and remembers the last clicked page in a ref. A single click chooses a page or undoes the
 * choice through `onChoose`. A double click goes on to `onCreate` with that page at once. Which
 * options can be ticked depends on the type of the chosen page.
 */
import { Check, Copy } from 'lucide-react'
import { useLayoutEffect, useRef, useState, type MouseEvent } from 'react'
import { canCopyData, canCopySettings } from '@/app/copyPage'
import { Input } from '@/components/ui/fields/Input'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { cx } from '@/lib/cx'
import { pageType } from '@/workspace/pageTypes'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page, Space } from '@/workspace/types'
import { CopyOption } from './CopyOption'

/**
 * Records what the user asked for, whether or not the chosen page can supply it. The checkboxes
 * combine it with the page's type before they show it.
 */
interface CopyChoice {
  entries: boolean
  setup: boolean
}

interface CopyColumnProps {
  source: Page | null
  onChoose: (source: Page | null) => void
  onCreate: (source: Page) => void
  parts: CopyChoice
  onParts: (parts: CopyChoice) => void
}

/** Returns the pages whose name, space or type contains the text, grouped by space. */
function matchingPages(spaces: readonly Space[], text: string): { space: Space; pages: Page[] }[] {
  // An empty search matches every page, since any string contains the empty one. A missing type
  // label counts as no match. Because the space's name is tested for each of its pages, searching
  // for "work" keeps all pages of a space called "Work".
  const containsText = (part: string | undefined) => part?.toLowerCase().includes(text.trim().toLowerCase())
  return spaces
    .map((space) => ({
      space,
      pages: space.pages.filter((page) =>
        [page.name, space.name, pageType(page.typeId)?.label].some(containsText),
      ),
    }))
    .filter(({ pages }) => pages.length > 0)
}

/** The pages that can be copied, and the options for the chosen one. */
export function CopyColumn({ source, onChoose, onCreate, parts, onParts }: CopyColumnProps) {
  const { spaces } = useSpaces()
  const [search, setSearch] = useState('')
  // The search narrows only the list. A chosen page that no longer matches stays chosen, and its
  // options remain visible, because the parent holds it.
  const groups = matchingPages(spaces, search)

  // The options for the chosen page make the list shorter. So the second click of a double click may hit another
  // element, but it is still meant for the page of the first click.
  const clicked = useRef<Page | null>(null)
  // Runs in the capture phase, so before the handler of the row. On the first click `detail` is 1:
  // the ref is cleared here, and then the row stores its page. On the second, `detail` is 2 and
  // the stored page is created.
  const catchSecondClick = (event: MouseEvent) => {
    const page = event.detail === 2 && clicked.current
    // Cleared on each click in the column, so a click on something else, such as the search field,
    // makes it forget the earlier page.
    clicked.current = null
    if (!page) return
    // Whatever now lies under the pointer must not react. Without these two calls, the second
    // click could tick an option or undo the choice of the row.
    event.preventDefault()
    event.stopPropagation()
    onCreate(page)
  }
  const list = useRef<HTMLDivElement>(null)
  // The options take space from the list when they appear, which can push the chosen row out of
  // view. A layout effect corrects this before the browser paints. With `nearest`, a row that is
  // already fully visible does not move, and if no row is pressed, nothing happens.
  useLayoutEffect(() => {
    list.current?.querySelector('[aria-pressed=true]')?.scrollIntoView({ block: 'nearest' })
  }, [source])

  return (
    <section
      className="flex w-66 shrink-0 flex-col max-md:w-full"
      aria-label="Copy an existing page"
      onClickCapture={catchSecondClick}
    >
      <h3 className="flex items-center gap-2 text-small font-medium">
        <Copy className="size-3.5 text-muted-foreground" />
        Copy an existing page
      </h3>
      <p className="mt-0.5 text-label text-muted-foreground">Keeps its name, icon and banner.</p>
      <Input
        className="mt-3 h-8 text-small"
        placeholder="Find a page"
        aria-label="Find a page"
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      <div className="relative mt-2 min-h-36 flex-1">
        <div
          ref={list}
          className="-mx-2 h-full overflow-y-auto px-2 max-md:max-h-56 md:absolute md:inset-y-0 md:w-[calc(100%+1rem)]"
        >
          {groups.length === 0 && (
            <p className="py-3 text-small text-muted-foreground">No page matches “{search.trim()}”.</p>
          )}
          {groups.map(({ space, pages }) => (
            <div key={space.id} role="group" aria-label={space.name} className="pb-2">
              <p className="py-1 text-label font-medium text-muted-foreground">{space.name}</p>
              {pages.map((page) => {
                const chosen = page.id === source?.id
                return (
                  <button
                    key={page.id}
                    type="button"
                    aria-pressed={chosen}
                    onClick={() => {
                      // A ref keeps the page across the render that `onChoose` causes, so that the
                      // second click can still find it.
                      clicked.current = page
                      onChoose(chosen ? null : page)
                    }}
                    className={cx(
                      '-mx-2 flex h-7.5 w-[calc(100%+1rem)] items-center gap-2 rounded-menu px-2 text-left text-small focus-ring -outline-offset-2 hover:bg-fill-2',
                      chosen && 'bg-fill-3 font-medium',
                    )}
                  >
                    <PageIcon
                      page={page}
                      typeIcon={pageType(page.typeId)?.icon}
                      className="size-4 text-soft-foreground"
                    />
                    <span className="min-w-0 flex-1 truncate">{page.name}</span>
                    {chosen && <Check className="size-3.5 text-primary-strong" />}
                  </button>
                )
              })}
            </div>
          ))}
        </div>
      </div>
      {source && <CopyOptions source={source} parts={parts} onParts={onParts} />}
    </section>
  )
}

function CopyOptions({
  source,
  parts,
  onParts,
}: Pick<CopyColumnProps, 'parts' | 'onParts'> & { source: Page }) {
  // If the type has no entries, the box is shown unticked and disabled, but `parts.entries` is
  // left as it was. A tick made earlier therefore shows again when a page with entries is chosen,
  // as long as the parent has kept `parts`.
  const hasRows = canCopyData(source.typeId)
  const hasSettings = canCopySettings(source.typeId)
  return (
    <div className="mt-3 flex flex-col gap-3 border-t border-border pt-3">
      <CopyOption
        label="Bring its entries across"
        hint={hasRows ? `Everything already on ${source.name}.` : 'This page has no entries of its own.'}
        checked={parts.entries && hasRows}
        disabled={!hasRows}
        onChange={(entries) => onParts({ ...parts, entries })}
      />
      <CopyOption
        label="Bring its setup across"
        hint="Columns, tags, views and other page settings."
        checked={parts.setup && hasSettings}
        disabled={!hasSettings}
        onChange={(setup) => onParts({ ...parts, setup })}
      />
    </div>
  )
}
