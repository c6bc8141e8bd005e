import { useEffect } from 'react'
import { focusedByKey } from '@/lib/input/focusedByKey'
import { takesText } from '@/lib/input/keys'
import { focusRegion, nearestTo, wayBackTo } from './focusPlace'

/** Whoever knows a better place for the focus has this long to give it there. */
const PATIENCE_MS = 100

/** Browsers take the focus away only some moments after the change. */
const SETTLE_MS = 50

/** A dialog takes to itself what is lost inside. */
const isLost = (dialog: Element | null) => {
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
 * For the whole application: when what has the focus goes or becomes disabled, the focus moves on. For the keyboard that
 * is to the nearest control; after a click, and from a text, to what was around, where no next key presses anything
 * unseen.
 */
export function useKeptFocus(): void {
  useEffect(() => {
    let moveOn = () => {}
    let dialog: Element | null = null
    let timer: ReturnType<typeof setTimeout> | undefined
    let frame = 0
    const act = () => {
      // Panels that close give the focus back in the next frame, however late that comes.
      frame = requestAnimationFrame(() => {
        timer = undefined
        if (isLost(dialog)) moveOn()
      })
    }
    const look = () => {
      timer = isLost(dialog) ? setTimeout(act, PATIENCE_MS) : undefined
    }
    const changes = new MutationObserver(() => {
      if (timer === undefined) timer = setTimeout(look, SETTLE_MS)
    })
    const watch = (at: Element, byKey: boolean) => {
      const isText = takesText(at)
      // A new page is begun at its top, but the tabs around it stay.
      const isOfPage = at.closest('main') !== null
      const address = location.hash
      const wayBack = isOfPage ? wayBackTo : nearestTo
      const toNearest = byKey && !isText ? wayBack(at) : undefined
      const around = ancestorsOf(at)
      const layer = (dialog = at.closest('[role=dialog]'))
      moveOn = () => {
        // Enter leaves a field, which stays.
        if (isText && at.isConnected) return
        // The next step of a dialog, which has taken the focus to itself, begins at its top.
        const isLeft = [at, ...around].some((part) => part !== layer && layer?.contains(part))
        if (layer && document.activeElement === layer && !isLeft) return
        toNearest?.()
        // What is around the page as well, as around its panel, would lead the next Tab to the window's first button.
        const holds = (part: Element) => part.firstElementChild && !part.querySelector('main')
        const places = around.filter((part) => part.matches('main') || holds(part))
        const isElsewhere = isOfPage && location.hash !== address
        if (isLost(dialog) && (isElsewhere || !places.some(focusRegion)))
          focusRegion(document.querySelector('main'))
      }
      const attributeFilter = ['disabled', 'inert']
      changes.observe(document.body, { subtree: true, childList: true, attributeFilter })
    }
    const press = ({ target, detail }: MouseEvent) => {
      const button = document.activeElement
      if (button?.matches('button') && target instanceof Node && button.contains(target))
        watch(button, detail === 0)
    }
    const type = () => {
      const at = document.activeElement
      if (at && at !== document.body) watch(at, true)
    }
    const stop = () => {
      changes.disconnect()
      clearTimeout(timer)
      cancelAnimationFrame(frame)
      timer = undefined
    }
    const listening = new AbortController()
    const { signal } = listening
    document.addEventListener('click', press, { signal, capture: true })
    document.addEventListener('keydown', type, { signal, capture: true })
    // The user has turned to something else, be it to nothing.
    const turn = ({ target }: FocusEvent) => {
      if (target === dialog) return
      stop()
      if (target instanceof Element && focusedByKey(target)) watch(target, true)
    }
    document.addEventListener('focusin', turn, { signal })
    document.addEventListener('pointerdown', stop, { signal, capture: true })
    return () => {
      listening.abort()
      stop()
    }
  }, [])
}
