/*
 * Decides which tip is on screen and which of its points, and hands it to the card. A requested
 * tour comes before unseen tips. Closing or finishing a tip stores its place as seen, which brings
 * up the next unseen one, if there is one.
 */
import { useEffect, useState } from 'react'
import { useLocation } from 'react-router'
import { useMe } from '@/lib/server/account'
import { usePhone } from '@/lib/useMediaQuery'
import { useFocusMode } from '@/workspace/focusMode'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { subscribeTips, readSeen, writeSeen } from './seenTips'
import { TipCard } from './TipCard'
import { PHONE_TIPS, placeOf, TIPS } from './tips'

/** Shows the first tip that the user has not seen yet, or the one that the user has requested. */
export function TipHost() {
  const { data: me } = useMe()
  // The key remounts the component for another user, so `seen` is read again and no tour carries
  // over.
  return me && <UserTips key={me.id} userId={me.id} />
}

function UserTips({ userId }: { userId: string }) {
  const { pathname } = useLocation()
  const { resolvePage } = useSpaces()
  const { focusMode } = useFocusMode()
  const phone = usePhone()
  const [seen, setSeen] = useState(() => readSeen(userId))
  const [tour, setTour] = useState<string | null>(null)
  // The index counts only for its own place. On any other place, the tip starts at its first
  // point.
  const [step, setStep] = useState({ place: '', index: 0 })

  useEffect(() => {
    const startAt = (place: string | null) => {
      setTour(place)
      setStep({ place: place ?? '', index: 0 })
    }
    const refresh = () => {
      const now = readSeen(userId)
      setSeen(now)
      // All tips were reset, so the welcome is shown first.
      if (now.size === 0) startAt(null)
    }
    return subscribeTips(userId, refresh, startAt)
  }, [userId])

  // The order is the priority. `false` stands for focus mode being off and is skipped below.
  const places = ['home', focusMode && 'focus-mode', placeOf(pathname, resolvePage)]
  const unseen = places.find((place) => place && TIPS.has(place) && !seen.has(place))
  const place = tour !== null && TIPS.has(tour) ? tour : unseen
  const tip = place && (phone ? PHONE_TIPS : TIPS).get(place)
  if (!tip) return null

  const { title, points } = tip
  const last = points.length - 1
  // The limit matters when the window changes between phone and desktop, where a tip may have
  // fewer points.
  const index = step.place === place ? Math.min(step.index, last) : 0
  const point = points[index]
  // Also ends a requested tour.
  const markSeen = (places: Iterable<string>) => {
    const now = new Set([...seen, ...places])
    setSeen(now)
    writeSeen(userId, now)
    setTour(null)
  }
  const close = () => markSeen([place])
  const go = (index: number) => setStep({ place, index })

  return (
    <TipCard
      title={title}
      text={point?.text ?? ''}
      target={point?.target}
      counter={`${index + 1} of ${points.length}`}
      onClose={close}
      onTurnOff={index === 0 && place !== tour ? () => markSeen(TIPS.keys()) : undefined}
      onBack={index > 0 ? () => go(index - 1) : undefined}
      onNext={index < last ? () => go(index + 1) : close}
      nextLabel={index < last ? 'Next' : 'Done'}
    />
  )
}
