import { Lock } from 'lucide-react'
import { useState } from 'react'
import { moveInList } from '@/components/ui/layers/listKeys'
import { cx } from '@/lib/cx'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'
import type { LinkKind, LinkKinds, LinkRow } from './kinds'
import { optionStyles, RowPicker } from './RowPicker'

export interface TargetPick<Row extends LinkRow = LinkRow> {
  /** The key of the chosen entry of `kinds`. */
  kind: string
  pageId: string
  pageName: string
  /** Undefined if the user has only picked a page. */
  row?: Row | undefined
}

interface TargetPickerProps<Row extends LinkRow> {
  kinds: LinkKinds<Row>
  onPick: (pick: TargetPick<Row>) => void
}

/** Lets the user pick a page and then, for most kinds, a row on it. The caller renders it in a popover or a dialog. */
export function TargetPicker<Row extends LinkRow>({ kinds, onPick }: TargetPickerProps<Row>) {
  const { spaces } = useSpaces()
  const [chosen, setChosen] = useState<{ name: string; kind: LinkKind<Row>; page: Page } | null>(null)
  /** The page whose rows the user has just left with the back button. It gets the focus. */
  const [left, setLeft] = useState<string | null>(null)
  if (chosen) {
    const { name, kind, page } = chosen
    return (
      <RowPicker
        kind={kind}
        page={page}
        onBack={() => {
          setLeft(page.id)
          setChosen(null)
        }}
        onPick={(row) => onPick({ kind: name, pageId: page.id, pageName: page.name, row })}
      />
    )
  }
  return (
    <div data-lenis-prevent onKeyDown={moveInList} className="max-h-72 overflow-y-auto overscroll-contain">
      {Object.entries(kinds).map(([name, kind]) => {
        const targets = spaces.flatMap((space) =>
          space.pages
            .filter(({ typeId }) => (kind.typeId ?? typeId) === typeId)
            .map((page) => ({ page, space })),
        )
        return (
          <section key={name} aria-label={kind.label} className="not-first:mt-2">
            <h3 className="px-2 pb-1 text-tiny font-medium tracking-wide text-muted-foreground uppercase">
              {kind.label}
            </h3>
            {targets.length === 0 && (
              <p className="px-2 py-1.5 text-small text-muted-foreground">{`No ${kind.noun} page yet.`}</p>
            )}
            {targets.map(({ page, space }) => (
              <button
                key={page.id}
                type="button"
                data-option
                autoFocus={page.id === left}
                className={cx(optionStyles, 'py-1')}
                onClick={() => {
                  if (kind.useRows) setChosen({ name, kind, page })
                  else onPick({ kind: name, pageId: page.id, pageName: page.name })
                }}
              >
                <kind.icon className="size-4 shrink-0 text-muted-foreground" />
                <span className="line-clamp-2 min-w-0 flex-1">{`${space.name} / ${page.name}`}</span>
                {page.locked && (
                  <Lock aria-label="Locked" className="size-3.5 shrink-0 text-muted-foreground" />
                )}
              </button>
            ))}
          </section>
        )
      })}
    </div>
  )
}
