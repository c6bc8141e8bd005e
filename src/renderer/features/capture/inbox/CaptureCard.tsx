/*
 * Renders a capture as a card with a heading, a time, a shortened body and the page it was filed
 * in. The card holds no state: what a click or a menu entry does comes from the tools, which are
 * called with the card's own capture. The menu around the card and the one behind its button are
 * fed by the same function, so they offer the same entries.
 */
import { ArrowRight, Pin } from 'lucide-react'
import { memo } from 'react'
import { ActionsButton, ContextActions } from '@/components/ui/layers/menu'
import type { MenuItems } from '@/lib/menu'
import { firstLine, formatCaptured, type Capture } from '../model'

/** What all cards share. */
export interface CardTools {
  /**
   * Compared with the day of `createdAt` to choose between a time, "Yesterday" and a date.
   */
  today: string
  onOpen: (capture: Capture) => void
  menuOf: (capture: Capture) => MenuItems
}

/** The length of the preview, which is more than fits into its six lines. */
const MAX_PREVIEW = 1500

/**
 * Skips rendering while `capture` and `tools` are the same objects as before, so the tools must
 * keep their identity or the whole grid renders each time.
 */
export const CaptureCard = memo(function CaptureCard({
  capture,
  tools,
}: {
  capture: Capture
  tools: CardTools
}) {
  const { title, body, pinned, createdAt, triagedTo } = capture
  const menu = () => tools.menuOf(capture)
  const text = body.trim()
  // A title of spaces counts as none. The body "Lisbon?" without a title becomes the heading, and
  // the preview is left out because it would say the same. A longer first line is cut to 80
  // characters plus an ellipsis, so it differs from the text and the preview appears.
  const heading = title.trim() || firstLine(body)
  return (
    <ContextActions items={menu}>
      <article
        onClick={() => tools.onOpen(capture)}
        className="group relative flex cursor-pointer flex-col rounded-card border border-border bg-card px-4 py-2.75 shadow-card transition-colors hover:border-primary/60 data-[state=open]:border-primary/60"
      >
        {/* Covers the whole card, below its other controls. Its click event bubbles up to the card. */}
        <button type="button" aria-label={heading} className="absolute inset-0 rounded-card focus-ring" />
        <header className="relative flex min-h-6 items-center gap-3">
          <h2 dir="auto" className="line-clamp-2 min-w-0 flex-1 text-card font-medium">
            {heading}
          </h2>
          {pinned && (
            <Pin aria-label="Pinned" className="size-3.5 shrink-0 fill-current text-soft-foreground" />
          )}
          <div className="relative flex shrink-0 items-center justify-end pointer-coarse:gap-1">
            <time
              dateTime={createdAt}
              className="text-small text-muted-foreground pointer-fine:group-hover:invisible pointer-fine:group-has-focus-visible:invisible pointer-fine:group-data-[state=open]:invisible"
            >
              {formatCaptured(createdAt, tools.today)}
            </time>
            <ActionsButton
              items={menu}
              align="end"
              label="Capture actions"
              className="absolute -right-1 opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100 data-[state=open]:opacity-100 pointer-coarse:relative pointer-coarse:right-0 pointer-coarse:-mr-1 pointer-coarse:opacity-100"
            />
          </div>
        </header>
        {text && (title.trim() || text !== heading) && (
          <p
            dir="auto"
            className="mt-0.5 line-clamp-6 wrap-anywhere whitespace-pre-line text-soft-foreground"
          >
            {text.slice(0, MAX_PREVIEW)}
          </p>
        )}
        {triagedTo && (
          <p className="mt-2 flex items-center gap-2 text-small text-muted-foreground">
            <ArrowRight className="size-3.5 shrink-0 text-success-text" />
            <span className="truncate">{`Filed in ${triagedTo.pageName}`}</span>
          </p>
        )}
      </article>
    </ContextActions>
  )
})
