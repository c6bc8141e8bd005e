/*
 * Shows the `Horizon` scenery in its sizes: the default one by day and night, as covers, and
 * filling a window. It has no state; gradients and sun positions are fixed or derived from fixed
 * values.
 */
import { Horizon } from '@/components/ui/scenery/Horizon'
import { coverSun, sessionSun } from '@/components/ui/scenery/sunPlace'
import { BANNER_GRADIENTS, gradientById } from '@/workspace/banners'
import { Specimen } from './Specimen'

/**
 * Each id is the React key of a cover and also the input for its sun's place, while the position
 * in the array picks the gradient. Four ids fill the four columns; a fifth would start a second
 * row.
 */
const NOTES = ['7f3a', '91bc', '20de', 'c4e1']

export function Landscapes() {
  return (
    <div className="flex flex-col gap-6">
      <Specimen title="Horizon by time of day, by night">
        <div className="relative h-38">
          <Horizon gradient={gradientById('ember').css} />
        </div>
        <div className="relative h-38">
          <Horizon gradient={gradientById('dusk').css} night />
        </div>
      </Specimen>
      <Specimen title="Covers" className="grid grid-cols-4">
        {NOTES.map((id, index) => (
          <div key={id} className="relative h-24 overflow-hidden rounded-card">
            <Horizon size="cover" gradient={BANNER_GRADIENTS[index]?.css ?? ''} sun={coverSun(id)} />
          </div>
        ))}
      </Specimen>
      <Specimen title="Full windows: sign-in, a session at 44 %" className="grid grid-cols-2">
        <div className="relative h-96">
          <Horizon size="window" gradient={gradientById('ember').css} sun={{ left: 81, top: 76 }} />
        </div>
        <div className="relative h-96">
          <Horizon size="window" hills={0.44} gradient={gradientById('plum').css} sun={sessionSun(0.44)} />
        </div>
      </Specimen>
    </div>
  )
}
