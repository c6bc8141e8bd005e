import type { CSSProperties } from 'react'

/** The tint of a step that is drawn in its goal's colour; a done one has a look of its own. */
export function stepSkin(step: { done: boolean; isNext: boolean; accent: string }): CSSProperties {
  if (step.done) return {}
  const tint = (percent: number) => `color-mix(in srgb, ${step.accent} ${percent}%, transparent)`
  return { background: tint(step.isNext ? 24 : 12), borderColor: tint(step.isNext ? 55 : 28) }
}
