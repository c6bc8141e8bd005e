import { useEffect, useState } from 'react'
import { focusedByKey } from '@/lib/input/focusedByKey'
import { Bubble } from './Bubble'

const DELAY = 450

interface Tip {
  text: string
  /** The target's box when the tip was shown. */
  rect: DOMRect
}

/**
 * Moves an element's `title` to `data-tip`, so that the browser does not show its own tooltip, and returns the text.
 */
function moveTitle(element: Element): string | null {
  const title = element.getAttribute('title')
  if (title !== null) {
    element.removeAttribute('title')
    element.setAttribute('data-tip', title)
    if (!element.hasAttribute('aria-label') && !element.textContent.trim()) {
      element.setAttribute('aria-label', title)
    }
  }
  return element.getAttribute('data-tip') || null
}

const isTruncated = (element: Element) =>
  (element.scrollWidth > element.clientWidth && getComputedStyle(element).textOverflow === 'ellipsis') ||
  (element.scrollHeight > element.clientHeight + 1 && Number(getComputedStyle(element).webkitLineClamp) > 0)

const tipText = (element: Element) =>
  moveTitle(element) ?? (isTruncated(element) ? element.textContent : null)

function truncatedAround(node: Element): Element | undefined {
  let at: Element | null = node
  while (at && !isTruncated(at)) at = at.parentElement
  return at ?? undefined
}

/** The first truncated text in a control. Keyboard focus only reaches the control, never the text itself. */
const truncatedWithin = (node: Element) =>
  node.matches('button, a, [role=cell]') ? [...node.querySelectorAll('*')].find(isTruncated) : undefined

/**
 * The nearest element around an event's target that has a tooltip. A truncated text comes first, unless the tooltip of
 * its control contains that text.
 */
function tipTarget(node: EventTarget | null, findTruncated = truncatedAround): Element | null {
  if (!(node instanceof Element)) return null
  const titled = node.closest('[title], [data-tip]')
  const tip = titled && moveTitle(titled)
  const truncated = findTruncated(node) ?? null
  if (!tip) return truncated
  return truncated && titled.contains(truncated) && !tip.includes(truncated.textContent.trim())
    ? truncated
    : titled
}

/**
 * Shows the tooltips of all controls, and the full text of truncated elements: one at a time, after a short hover or at
 * once on keyboard focus. To remove its tooltip, a control sets `title` to an empty string. Without a `title`, the text
 * in `data-tip` would stay.
 */
export function TooltipHost() {
  const [tip, setTip] = useState<Tip | null>(null)

  useEffect(() => {
    let current: Element | null = null
    let timer: ReturnType<typeof setTimeout> | undefined
    let byTouch = false

    const hide = () => {
      clearTimeout(timer)
      current = null
      setTip(null)
    }
    const schedule = (element: Element, delay: number) => {
      current = element
      clearTimeout(timer)
      timer = setTimeout(() => {
        // The element may have been renamed since, or lost its tip.
        const text = current === element && element.isConnected && tipText(element)
        if (text) setTip({ text, rect: element.getBoundingClientRect() })
      }, delay)
    }

    const over = (event: PointerEvent) => {
      // After a tap, browsers send mouse events although no mouse has moved.
      if (event.pointerType === 'touch' || byTouch) return
      const target = tipTarget(event.target)
      // The user is dragging while a button is held down.
      if (event.buttons > 0 || (target && target === current)) return
      hide()
      if (target) schedule(target, DELAY)
    }
    const out = (event: PointerEvent) => {
      if (!event.relatedTarget) hide()
    }
    const press = (event: PointerEvent) => {
      byTouch = event.pointerType === 'touch'
    }
    // On-screen keyboards have no Tab key, so this is a real keyboard.
    const tab = (event: KeyboardEvent) => {
      if (event.key === 'Tab') byTouch = false
    }
    const move = (event: PointerEvent) => {
      if (!byTouch || event.pointerType === 'touch') return
      byTouch = false
      over(event)
    }
    const focus = (event: FocusEvent) => {
      const target = tipTarget(event.target, truncatedWithin)
      if (target && !byTouch && focusedByKey(document.activeElement)) schedule(target, 0)
    }

    const listening = new AbortController()
    const { signal } = listening
    document.addEventListener('pointerover', over, { signal })
    document.addEventListener('pointerout', out, { signal })
    document.addEventListener('pointerdown', press, { signal, capture: true })
    document.addEventListener('pointermove', move, { signal })
    document.addEventListener('keydown', tab, { signal, capture: true })
    document.addEventListener('focusin', focus, { signal })
    document.addEventListener('focusout', hide, { signal })
    for (const type of ['pointerdown', 'keydown', 'scroll']) {
      document.addEventListener(type, hide, { signal, capture: true })
    }
    window.addEventListener('blur', hide, { signal })
    return () => {
      listening.abort()
      clearTimeout(timer)
    }
  }, [])

  return tip && <Bubble key={`${tip.text} ${tip.rect.x} ${tip.rect.y}`} {...tip} role="tooltip" />
}
