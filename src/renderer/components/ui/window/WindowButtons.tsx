import { isMac, windowControls } from '@platform'
import { Copy, Minus, Square, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { cx } from '@/lib/cx'

// The hover colour is translucent, so that it suits every background.
const buttonStyles =
  'grid w-11 place-items-center outline-none transition-colors duration-120 hover:bg-current/10 focus-visible:bg-current/20'

/** macOS draws its own buttons, and in a browser there is no window to control. */
const controls = isMac ? null : windowControls

/** The buttons that minimise, maximise and close the window. They are as tall as the bar around them. */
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
      <button
        type="button"
        aria-label="Minimise"
        className={buttonStyles}
        onClick={() => void controls.minimize()}
      >
        <Minus className="size-4 stroke-[1.4]" />
      </button>
      <button
        type="button"
        aria-label={maximized ? 'Restore' : 'Maximise'}
        className={buttonStyles}
        onClick={() => void controls.toggleMaximize().then(setMaximized)}
      >
        <Size className={maximized ? 'size-3.5 -scale-x-100 stroke-[1.5]' : 'size-3 stroke-[1.8]'} />
      </button>
      <button
        type="button"
        aria-label="Close"
        className={cx(buttonStyles, 'hover:bg-danger hover:text-white')}
        onClick={() => void controls.close()}
      >
        <X className="size-4 stroke-[1.4]" />
      </button>
    </div>
  )
}
