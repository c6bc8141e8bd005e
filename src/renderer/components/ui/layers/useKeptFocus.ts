import { useEffect } from 'react'
import { focusRegion, nearestTo } from './focusPlace'

/** Whoever knows a better place for the focus has this long to give it there. */
const PATIENCE_MS = 100

/** Browsers take the focus away only some moments after the change. */
const SETTLE_MS = 50

/** A dialog takes to itself what is lost inside. */
const isLost = (dialog?: Element | null) => {
  const { activeElement } = document
  return (
    !activeElement ||
    activeElement === document.body ||
    activeElement === dialog ||
    activeElement.matches(':disabled')
  )
}

function ancestorsOf(element: Element) {
  const found: Element[] = []
  for (let at = element.parentElement; at && at !== document.body; at = at.parentElement) found.push(at)
  return found
}

/**
 * For the whole application: when the button that was pressed last goes or becomes disabled, the focus moves on. After
 * a key that is to the nearest control; after a click to what was around the button, where no next key presses
 * anything unseen.
 */
export function useKeptFocus(): void {
  useEffect(() => {
    let moveOn = () => {}
    let dialog: Element | null = null
    let timer: ReturnType<typeof setTimeout> | undefined
    const act = () => {
      timer = undefined
      if (isLost(dialog)) moveOn()
    }
    const look = () => {
      timer = isLost(dialog) ? setTimeout(act, PATIENCE_MS) : undefined
    }
    const changes = new MutationObserver(() => {
      if (timer === undefined) timer = setTimeout(look, SETTLE_MS)
    })
    const press = ({ target, detail }: MouseEvent) => {
      const button = document.activeElement
      if (!button?.matches('button') || !(target instanceof Node) || !button.contains(target)) return
      const toNearest = detail === 0 ? nearestTo(button) : undefined
      const around = ancestorsOf(button)
      const layer = (dialog = button.closest('[role=dialog]'))
      moveOn = () => {
        // The next step of a dialog begins at its top.
        if (layer?.isConnected && !around.some((part) => part !== layer && layer.contains(part))) return
        toNearest?.()
        if (isLost(dialog) && !around.some(focusRegion)) focusRegion(document.querySelector('main'))
      }
      const attributeFilter = ['disabled', 'inert']
      changes.observe(document.body, { subtree: true, childList: true, attributeFilter })
    }
    const stop = () => {
      changes.disconnect()
      clearTimeout(timer)
      timer = undefined
    }
    const listening = new AbortController()
    const { signal } = listening
    document.addEventListener('click', press, { signal, capture: true })
    // The user has turned to something else, be it to nothing.
    const turn = ({ target }: FocusEvent) => target !== dialog && stop()
    document.addEventListener('focusin', turn, { signal })
    document.addEventListener('pointerdown', stop, { signal, capture: true })
    return () => {
      listening.abort()
      stop()
    }
  }, [])
}
