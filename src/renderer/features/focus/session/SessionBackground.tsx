/*
 * Draws what lies behind the session. A gradient becomes a landscape whose sun follows the current
 * phase, while any other banner is shown as a still picture.
 */
import { Horizon } from '@/components/ui/scenery/Horizon'
import { sessionSun } from '@/components/ui/scenery/sunPlace'
import { resolveBanner, sessionOwner } from '@/workspace/banners'
import { type FocusSession } from '../model'
import { phaseAt } from '../phases'
import { useFocusTick } from '../runningSession'
import type { FocusPageSettings } from '../settings'

const VEIL = 'linear-gradient(rgb(23 23 23 / 0.4), rgb(23 23 23 / 0.4))'
/** Keeps the title readable on a picture that is light at the top. */
const SHADE = 'linear-gradient(rgb(23 23 23 / 0.6), rgb(23 23 23 / 0.45) 5rem, transparent 11rem)'

interface SessionBackgroundProps {
  pageId: string
  background: FocusPageSettings['background']
  session: FocusSession
}

export function SessionBackground({ pageId, background, session }: SessionBackgroundProps) {
  const banner = resolveBanner(sessionOwner(pageId), background)
  // CSS paints the first background in a list on top, so the veil has to come before the gradient.
  if (banner.type === 'gradient') return <Landscape gradient={`${VEIL}, ${banner.css}`} session={session} />
  // The posY value is a fraction: 0.25 becomes 25%.
  return (
    <div
      className="pointer-events-none absolute inset-0"
      style={{ background: `${SHADE}, ${VEIL}, url("${banner.src}") 50% ${banner.posY * 100}% / cover` }}
    />
  )
}

/** The sun sets in the course of a phase. */
function Landscape({ gradient, session }: { gradient: string; session: FocusSession }) {
  // The tick is read here and not in SessionBackground, so it does not redraw a picture.
  const { fraction } = phaseAt(session, useFocusTick())
  return <Horizon size="window" gradient={gradient} sun={sessionSun(fraction)} />
}
