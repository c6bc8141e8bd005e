import { Check } from 'lucide-react'
import { cx } from '@/lib/cx'
import { PAGE_TYPES } from '@/workspace/pageTypes'

interface TypeGridProps {
  /** Null while a page to copy is chosen. */
  chosen: string | null
  onChoose: (typeId: string) => void
  onCreate: (typeId: string) => void
}

export function TypeGrid({ chosen, onChoose, onCreate }: TypeGridProps) {
  return (
    <div className="grid flex-1 grid-cols-2 gap-2 max-md:grid-cols-1">
      {PAGE_TYPES.map(({ id, label, icon: Glyph, description }) => {
        const pressed = id === chosen
        return (
          <button
            key={id}
            type="button"
            aria-pressed={pressed}
            // By keyboard (`detail` is 0), pressing the chosen type again works like a double click.
            onClick={({ detail }) => (detail === 0 && pressed ? onCreate(id) : onChoose(id))}
            onDoubleClick={() => onCreate(id)}
            // Browsers click again and again while Enter is held down, which would choose the type and create the page.
            onKeyDown={(event) => event.repeat && event.key === 'Enter' && event.preventDefault()}
            className={cx(
              'flex items-start gap-3 rounded-box border border-border p-3 text-left focus-ring transition-colors',
              pressed ? 'border-active-edge bg-active-fill' : 'hover:border-border-strong',
            )}
          >
            <Glyph
              className={cx(
                'mt-px size-4.5 shrink-0',
                pressed ? 'text-primary-strong' : 'text-soft-foreground',
              )}
            />
            <span className="min-w-0 flex-1">
              <span className="flex items-center justify-between text-small font-medium">
                {label}
                {pressed && <Check className="size-4 text-primary-strong" />}
              </span>
              <span className="mt-0.5 block text-label text-pretty text-muted-foreground">{description}</span>
            </span>
          </button>
        )
      })}
    </div>
  )
}
