const { dataset } = document.documentElement

// Engines disagree about which focus is visible once a script has moved it, so the last press decides. The styles of
// rings look at the same mark.
addEventListener('pointerdown', () => (dataset['pointer'] = ''), true)
addEventListener('keydown', () => delete dataset['pointer'], true)

/** Whether the last press was that of a key. */
export const isKeyboardInUse = () => dataset['pointer'] === undefined

/** Whether an element has the focus and the keyboard is in use: only then do rings show. */
export const focusedByKey = (element: Element | null): boolean =>
  isKeyboardInUse() && (element?.matches(':focus-visible') ?? false)
