/*
 * Edits the list of widgets on a dashboard: their order, view, page and width, and which ones
 * there are. Every edit is a function from the old list to a new one, passed through a single
 * writer to the settings, and the rows are drawn from what the settings then return. Rows are
 * matched by widget id rather than by kind, because one kind can appear several times. The buttons
 * below the list add widgets until the limit is reached.
 */
import { Columns2, Plus, Rows2 } from 'lucide-react'
import type { PageSectionProps } from '@/components/page/settings/settingsSection'
import { Button } from '@/components/ui/Button'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { IconButton } from '@/components/ui/IconButton'
import { DeleteButton, moved } from '@/components/ui/settings/listEditing'
import { Grip, Section } from '@/components/ui/settings/settingsForm'
import { cx } from '@/lib/cx'
import { useReorderDrag } from '@/lib/input/useReorderDrag'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { WIDGET_KINDS, widgetKind, widgetView, type WidgetKindId } from '../kinds'
import { MAX_WIDGETS, newWidget, useDashboardSettings, type DashboardWidget } from '../settings'
import { candidatePages } from '../sources'
import { PageChoice } from './PageChoice'

export function WidgetsSection({ page, space }: PageSectionProps) {
  const { settings, update } = useDashboardSettings(page.id)
  const { spaces } = useSpaces()
  const { widgets } = settings
  // Changes start from the list that `update` passes in, not from the `widgets` of this render, so
  // that two quick edits don't overwrite each other. The other settings are kept.
  const write = (change: (widgets: readonly DashboardWidget[]) => readonly DashboardWidget[]) =>
    update((now) => ({ ...now, widgets: change(now.widgets) }))
  // Replaces only the given fields of one widget; an unknown id changes nothing. The choice of a
  // view also sets `option` to null, so an option picked under the old view isn't carried over to
  // the new one.
  const patch = (id: string, fields: Partial<DashboardWidget>) =>
    write((now) => now.map((widget) => (widget.id === id ? { ...widget, ...fields } : widget)))

  // A drop reports the ids in their new order, and the list is rebuilt from them. An id without a
  // widget adds nothing, since `flatMap` flattens the empty array away: with widgets a and b, the
  // ids b, x, a give b, a. A widget stays only if its id is among them.
  const { containerRef, draggingId, itemProps, handleProps } = useReorderDrag(widgets, (ids) =>
    write((now) => ids.flatMap((id) => now.find((widget) => widget.id === id) ?? [])),
  )

  // The id of a new widget joins its kind and the current time in base 36. The list is cut to
  // `MAX_WIDGETS` after the new widget is appended, so if the list is already full by then, it is
  // the new one that drops out.
  return (
    <Section
      description={`What the Overview shows, top to bottom. Drag a row to reorder it, choose which view of the page it draws, and which page that is. ${widgets.length} of ${MAX_WIDGETS} used.`}
    >
      <div ref={containerRef} className="py-1.5">
        {widgets.length === 0 && (
          <p className="py-2 text-small text-muted-foreground">No widgets. Add one from the list below.</p>
        )}
        {widgets.map((widget, index) => {
          const kind = widgetKind(widget.kind)
          // A widget of an unknown kind gets no row but stays in the settings. It still counts in
          // `index` and `widgets.length`, which therefore refer to the whole list, as `moved` is
          // applied to the whole list too.
          if (!kind) return null
          const { id, span } = widget
          const { label, icon: Glyph, views } = kind
          // The id of a kind is also a page type, so it selects the pages on offer. If there are
          // none, a short text replaces the choice.
          const pages = candidatePages({ spaces, spaceId: space.id }, kind.id)
          // Any other span is treated as half, and the width button then writes 'full'.
          const full = span === 'full'
          return (
            <div
              key={id}
              {...itemProps(id)}
              className={cx(
                'group flex items-center gap-x-2 rounded-control py-0.5 max-md:flex-wrap max-md:pb-2.5',
                draggingId === id && 'lifted',
              )}
            >
              <Grip
                label={label}
                index={index}
                count={widgets.length}
                onMove={(delta) => write((now) => moved(now, index, delta))}
                handleProps={handleProps(id)}
              />
              <Glyph className="size-4 shrink-0 text-soft-foreground" />
              <span className="w-18 shrink-0 truncate max-md:flex-1">{label}</span>
              <div className="flex min-w-0 flex-1 gap-1 max-md:order-last max-md:basis-full max-md:pl-6">
                <div className={cx('min-w-0 shrink-0 md:w-42', views.length < 2 && 'max-md:hidden')}>
                  {views.length > 1 && (
                    <ChoiceField
                      aria-label={`View of ${label}`}
                      options={views.map((view) => ({ id: view.id, label: view.label, color: 'grey' }))}
                      value={widgetView(kind, widget.view).id}
                      onChange={(view) => patch(id, { view, option: null })}
                      placeholder="View"
                    />
                  )}
                </div>
                {pages.length > 0 ? (
                  <div className="min-w-0 flex-1">
                    <PageChoice
                      aria-label={`Page for ${label}`}
                      pages={pages}
                      value={widget.pageId}
                      onChange={(pageId) => patch(id, { pageId })}
                    />
                  </div>
                ) : (
                  <span className="self-center px-1.5 text-small text-muted-foreground">
                    {`no ${label.toLowerCase()} page`}
                  </span>
                )}
              </div>
              <IconButton
                size="sm"
                label={`${label} width: ${span}`}
                title={full ? 'Full width — click for half' : 'Half width — click for full'}
                onClick={() => patch(id, { span: full ? 'half' : 'full' })}
              >
                {full ? <Rows2 className="size-4" /> : <Columns2 className="size-4" />}
              </IconButton>
              <DeleteButton
                label={label}
                name={`Remove the ${label} widget`}
                onDelete={() => write((now) => now.filter((other) => other.id !== id))}
              />
            </div>
          )
        })}
      </div>
      <AddWidget
        full={widgets.length >= MAX_WIDGETS}
        onAdd={(kind) =>
          write((now) =>
            [...now, newWidget(kind, `w-${kind}-${Date.now().toString(36)}`)].slice(0, MAX_WIDGETS),
          )
        }
      />
    </Section>
  )
}

interface AddWidgetProps {
  /** The dashboard already has the maximum number of widgets. */
  full: boolean
  /**
   * Not called while `full` is set.
   */
  onAdd: (kind: WidgetKindId) => void
}

/**
 * At the limit the buttons are only `aria-disabled`, so they keep the focus and can still show the
 * limit as their tooltip. They also still receive clicks, which is why the handler has to check
 * `full` itself. The message on top ignores the pointer, so that the tooltips below it work, and
 * is hidden from screen readers.
 */
const AddWidget = ({ full, onAdd }: AddWidgetProps) => (
  <div className="border-t border-border pt-3">
    <p>Add a widget</p>
    <p className="text-[12.5px]/[18px] text-muted-foreground">
      A widget can appear more than once — one Tasks widget per Space is a normal arrangement.
    </p>
    <div className="relative mt-2.5">
      <div className={cx('flex flex-wrap gap-2', full && 'opacity-30')}>
        {WIDGET_KINDS.map(({ id, label, hint }) => (
          <Button
            key={id}
            variant="secondary"
            size="sm"
            aria-disabled={full || undefined}
            title={full ? `${MAX_WIDGETS} widgets is the limit` : hint}
            onClick={() => !full && onAdd(id)}
          >
            <Plus />
            {label}
          </Button>
        ))}
      </div>
      {full && (
        <div aria-hidden className="pointer-events-none absolute inset-0 grid place-items-center">
          <p className="rounded-control bg-popover px-3 py-1.5 text-center text-small font-medium text-balance shadow-menu ring-1 ring-border">
            Six is the most one dashboard can hold. Remove one above to make room.
          </p>
        </div>
      )}
    </div>
  </div>
)
