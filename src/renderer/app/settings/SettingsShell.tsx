/*
 * Draws a settings dialog from a list of sections: buttons on one side, the active section's
 * component on the other. It keeps no state of its own. A click on a button reports the section's
 * id to the owner, which passes it back as `section`, and the shell then renders the matching
 * component with the shared `sectionProps`. An error boundary around that component keeps a broken
 * section from taking the list down with it.
 */
import { X } from 'lucide-react'
import type { ComponentType } from 'react'
import { LoadFailed } from '@/components/page/states'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '@/components/ui/layers/Dialog'
import { cx } from '@/lib/cx'
import { ErrorBoundary } from '@/lib/ErrorBoundary'
import type { Icon } from '@/lib/menu'

export interface SettingsSectionEntry<Props extends object = object> {
  /**
   * Must be unique within a dialog, since it finds the active section and serves as the React key
   * of button and content.
   */
  id: string
  /**
   * Appears both in the list and as the heading above the content.
   */
  label: string
  icon: Icon
  /** Shows the content of the section. Its props are the dialog's `sectionProps`. */
  Component: ComponentType<Props>
}

/**
 * `Props` ties the sections to `sectionProps`: all components of one dialog take the same props.
 */
interface SettingsShellProps<Props extends object> {
  open: boolean
  /**
   * Called with false by the close button, and by Radix when the user presses Escape, for example.
   */
  onOpenChange: (open: boolean) => void
  sections: readonly SettingsSectionEntry<Props>[]
  /** The id of the active section. If there is no such section, the first one is shown. */
  section?: string | null | undefined
  /**
   * Only reports the choice. Nothing changes on screen until the owner passes the new id as
   * `section`.
   */
  onSection: (id: string) => void
  /**
   * Names the list and the dialog. With an eyebrow, the dialog's name is “eyebrow — title”.
   */
  railTitle: string
  /** Small text above the section's heading. */
  eyebrow?: string | undefined
  /** For screen readers only. */
  description: string
  /**
   * Can be left out if the sections need no props, as in the app settings.
   */
  sectionProps?: Props | undefined
}

/** The frame of both settings dialogs: a list of sections beside the content of the active one. */
export function SettingsShell<Props extends object>({
  open,
  onOpenChange,
  sections,
  section,
  onSection,
  railTitle,
  eyebrow,
  description,
  sectionProps,
}: SettingsShellProps<Props>) {
  // With the sections Tags and New tasks, an id that matches neither gives Tags. Only an empty
  // list leaves this undefined, and then heading and content stay empty.
  const active = sections.find(({ id }) => id === section) ?? sections[0]
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        showCloseButton={false}
        // Radix would focus the first section in the list, not the active one.
        onOpenAutoFocus={(event) => {
          // Without this, Radix would move the focus itself after this handler.
          event.preventDefault()
          if (event.target instanceof Element) {
            // Finds the active button by the attribute that RailButton sets on the current section
            // only.
            event.target.querySelector<HTMLElement>('[aria-current]')?.focus()
          }
        }}
        className={cx(
          'flex overflow-hidden p-0',
          'md:h-[min(660px,88dvh)] md:w-[min(960px,92vw)] md:max-w-none',
          'max-md:inset-0 max-md:max-h-none max-md:animate-dialog max-md:flex-col max-md:rounded-none max-md:ring-0',
          'max-md:pt-[env(safe-area-inset-top)] max-md:pr-[env(safe-area-inset-right)] max-md:pb-[env(safe-area-inset-bottom)] max-md:pl-[env(safe-area-inset-left)]',
        )}
      >
        <DialogTitle className="sr-only">{eyebrow ? `${eyebrow} — ${railTitle}` : railTitle}</DialogTitle>
        <DialogDescription className="sr-only">{description}</DialogDescription>
        <nav
          aria-label={railTitle}
          className={cx(
            'flex shrink-0 border-border bg-chrome md:w-54 md:flex-col md:overflow-y-auto md:border-r md:p-2.5 dark:bg-background',
            'max-md:order-1 max-md:[scrollbar-width:none] max-md:gap-1 max-md:overflow-x-auto max-md:border-y max-md:px-3 max-md:py-1.5',
          )}
        >
          <p aria-hidden className="px-2.5 pt-2.25 pb-3.25 text-small font-semibold max-md:hidden">
            {railTitle}
          </p>
          {sections.map((entry) => (
            <RailButton
              key={entry.id}
              entry={entry}
              current={entry === active}
              onClick={() => onSection(entry.id)}
            />
          ))}
        </nav>
        <div className="flex min-h-0 min-w-0 flex-1 flex-col max-md:contents">
          <header className="flex shrink-0 items-center justify-between gap-4 py-3.75 pr-4.25 pl-7 max-md:py-2.5 max-md:pr-2.5 max-md:pl-4">
            <div className="min-w-0">
              {eyebrow && <p className="truncate text-label text-muted-foreground">{eyebrow}</p>}
              <h2 className="truncate font-display text-dialog">{active?.label}</h2>
            </div>
            <button
              type="button"
              aria-label="Close settings"
              onClick={() => onOpenChange(false)}
              className="grid size-8 shrink-0 place-items-center rounded-control text-soft-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground max-md:size-10"
            >
              <X className="size-4 max-md:size-5" />
            </button>
          </header>
          {/* With a key, each section starts at its top, and without state of the previous one. */}
          <div key={active?.id} className="@container min-h-0 flex-1 max-md:order-2">
            <div className="h-full overflow-y-auto overscroll-contain">
              {/* The scroll bar appears in the margin, and does not move the content. */}
              <div className="ml-7 flex w-[calc(100cqw-56px)] flex-col gap-3.5 pb-7 max-md:ml-4 max-md:w-[calc(100cqw-32px)] max-md:pt-4 max-md:pb-6">
                <ErrorBoundary
                  fallback={(retry) => (
                    <LoadFailed onRetry={retry}>
                      These settings can’t be shown. The others still work.
                    </LoadFailed>
                  )}
                >
                  {active && <active.Component {...(sectionProps as Props)} />}
                </ErrorBoundary>
              </div>
            </div>
          </div>
        </div>
      </DialogContent>
    </Dialog>
  )
}

interface RailButtonProps {
  /**
   * Leaves out the component, whose props differ between dialogs, so the button accepts an entry
   * of either.
   */
  entry: Pick<SettingsSectionEntry, 'label' | 'icon'>
  current: boolean
  onClick: () => void
}

function RailButton({ entry, current, onClick }: RailButtonProps) {
  // `aria-current` has to be absent on the other buttons. React would write false as the text
  // “false”, and the shell's search for the attribute would then stop at the first button.
  return (
    <button
      type="button"
      aria-current={current || undefined}
      onClick={onClick}
      className={cx(
        'flex h-8.5 shrink-0 items-center gap-2.5 rounded-control px-2.5 text-left text-row focus-ring -outline-offset-2 transition-colors',
        current
          ? 'bg-fill-3 font-medium text-foreground'
          : 'text-soft-foreground hover:bg-fill-2 hover:text-foreground',
      )}
    >
      <entry.icon className={cx('size-4 shrink-0', current && 'text-primary-strong')} />
      {entry.label}
    </button>
  )
}
