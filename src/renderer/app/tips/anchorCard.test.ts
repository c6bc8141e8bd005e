import { expect, test, vi } from 'vitest'
import { anchorCard } from './anchorCard'

/** The window of a phone, 800 px high. The navigation takes the last 60 px, and the card is 140 px high. */
test.each([
  ['main', 200, 'bottom', 250],
  ['main', 580, 'top', 430],
  ['main', 700, 'top', 550],
  ['aside', 580, 'bottom', 630],
])(
  'places a tip for a control in "%s" at %i px at its %s, without covering the navigation',
  (area, at, side, top) => {
    vi.stubGlobal('innerHeight', 800)
    const card = document.createElement('section')
    const place = document.createElement(area)
    const target = document.createElement('button')
    place.append(target)
    target.getBoundingClientRect = () => new DOMRect(20, at, 100, 40)
    place.getBoundingClientRect = () => new DOMRect(0, 50, 390, 690)
    Object.defineProperty(card, 'offsetHeight', { value: 140 })
    const end = anchorCard(target, card)
    expect([card.dataset['side'], card.style.top]).toEqual([side, `${top}px`])
    end()
  },
)
