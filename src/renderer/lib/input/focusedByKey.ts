const { dataset } = document.documentElement

// Engines disagree about which focus is visible once a script has moved it, so the last press decides. The styles of
// rings look at the same mark.
addEventListener('pointerdown', () => (dataset['pointer'] = ''), true)
addEventListener('keydown', () => delete dataset['pointer'], true)

/** Layers that a click closes fade out. One that lost its animation on the way would wait for the end of it for ever. */
const FADING = ':is(.animate-pop, .animate-fade, .animate-dialog, .animate-sheet)[data-state=closed]'
addEventListener('pointerdown', () => (dataset['fading'] = ''), true)
addEventListener(
  'keydown',
  () => {
    if (!document.querySelector(FADING)) delete dataset['fading']
  },
  true,
)

/** Whether the last press was that of a key. */
export const isKeyboardInUse = () => dataset['pointer'] === undefined

/** Whether an element has the focus and the keyboard is in use: only then do rings show. */
export const focusedByKey = (element: Element | null): boolean =>
  isKeyboardInUse() && (element?.matches(':focus-visible') ?? false)
