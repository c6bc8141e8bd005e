const { dataset } = document.documentElement

// Browsers disagree about whether focus that was moved by a script is visible, so the last press decides. After a
// pointer press the root has the attribute `data-pointer`, which the styles of focus rings use as well.
addEventListener('pointerdown', () => (dataset['pointer'] = ''), true)
addEventListener('keydown', () => delete dataset['pointer'], true)

/**
 * Layers fade out after a click, and disappear at once after a key (see base.css). A key must not remove the animation
 * of a layer that is fading out already: the layer would wait for its end forever.
 */
const FADING = ':is(.animate-pop, .animate-fade, .animate-dialog, .animate-sheet)[data-state=closed]'
addEventListener('pointerdown', () => (dataset['fading'] = ''), true)
addEventListener(
  'keydown',
  () => {
    if (!document.querySelector(FADING)) delete dataset['fading']
  },
  true,
)

/** Whether the last press was a key, not the pointer. */
export const isKeyboardInUse = () => dataset['pointer'] === undefined

/** Whether an element shows a focus ring: it has the focus, and the keyboard is in use. */
export const focusedByKey = (element: Element | null): boolean =>
  isKeyboardInUse() && (element?.matches(':focus-visible') ?? false)
