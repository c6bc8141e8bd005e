import { isMac, windowControls } from '@platform'
import { Copy, Minus, Square, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { cx } from '@/lib/cx'

// The bar's own colour shows through, so that the buttons stand on pictures as well as on paper.
const button =
  'grid w-11 place-items-center outline-none transition-colors duration-120 hover:bg-current/10 focus-visible:bg-current/20'

/** The system draws its own on a Mac, and a page without a window has none. */
const controls = isMac ? null : windowControls

/** Minimise, maximise and close, as tall as the bar they stand in. */
export function WindowButtons({ className }: { className?: string | undefined }) {
  const [maximized, setMaximized] = useState(false)

  useEffect(() => {
    controls?.isMaximized().then(setMaximized, () => undefined)
    return controls?.onMaximizedChange(setMaximized)
  }, [])

  if (!controls) return null
  const Size = maximized ? Copy : Square
  return (
    <div className={cx('flex self-stretch [--app-region:no-drag]', className)}>
      <button type="button" aria-label="Minimise" className={button} onClick={() => void controls.minimize()}>
        <Minus className="size-4 stroke-[1.4]" />
      </button>
      <button
        type="button"
        aria-label={maximized ? 'Restore' : 'Maximise'}
        className={button}
        onClick={() => void controls.toggleMaximize().then(setMaximized)}
      >
        <Size className={maximized ? 'size-3.5 -scale-x-100 stroke-[1.5]' : 'size-3 stroke-[1.8]'} />
      </button>
      <button
        type="button"
        aria-label="Close"
        className={cx(button, 'hover:bg-danger hover:text-white')}
        onClick={() => void controls.close()}
      >
        <X className="size-4 stroke-[1.4]" />
      </button>
    </div>
  )
}
