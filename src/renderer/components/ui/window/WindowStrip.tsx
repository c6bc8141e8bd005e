import { windowControls } from '@platform'
import { WindowButtons } from './WindowButtons'

const STRIP = 'data-window-strip'

/** Lies over the title bar while a dialog covers it, so that the window can still be moved, resized and closed. */
export function WindowStrip() {
  if (!windowControls) return null
  return (
    <div
      {...{ [STRIP]: '' }}
      // Keeps the focus in the dialog.
      onMouseDown={(event) => event.preventDefault()}
      className="pointer-events-auto fixed inset-x-0 top-0 z-dialog flex h-11 justify-end pb-px text-white [--app-region:drag]"
    >
      <WindowButtons />
    </div>
  )
}

export const isOnWindowStrip = (target: EventTarget | null) =>
  target instanceof Element && target.closest(`[${STRIP}]`) !== null
