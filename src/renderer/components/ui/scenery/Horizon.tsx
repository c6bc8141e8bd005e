import { useEffect, useId, useState, type CSSProperties } from 'react'
import { cx } from '@/lib/cx'
import { BACK_HILL, FRONT_HILL } from './Hills'
import { MOON, skyAt, type SunPlace } from './sunPlace'

/** How often the sun moves on, in ms. */
const UPDATE_INTERVAL = 10 * 60_000

const SUNS = {
  strip: 'size-[52px] @max-[640px]:size-10',
  cover: 'size-[34px]',
  window: 'size-[156px]',
}

/** The size of the glow around the sun. */
const GLOWS = { strip: 'size-[560px]', cover: 'size-80', window: 'size-[1280px]' }

interface HorizonProps {
  /** The sky: the `css` of a banner gradient. */
  gradient: string
  /** A page banner, a note's cover or a full window. */
  size?: keyof typeof SUNS | undefined
  /** A fixed position for the sun. By default it depends on the time of day. */
  sun?: SunPlace | undefined
  /** Whether to show the moon. By default the time of day decides, unless `sun` is given. */
  night?: boolean | undefined
  /** The share of the height that the hills take, from 0 to 1. The default depends on `size`. */
  hills?: number | undefined
}

/** The landscape behind gradient banners, note covers and full-window screens. It fills its positioned parent. */
export function Horizon({ gradient, size = 'strip', sun, night, hills }: HorizonProps) {
  const clip = useId()
  const sky = useSky()
  const share = hills ?? (size === 'window' ? 0.48 : 1)
  const moon = night ?? (sun === undefined && sky.night)
  const place = sun ?? (moon ? MOON : sky.sun)
  const position = {
    '--sun-left': `${place.left}%`,
    '--sun-narrow': `${sun || moon ? place.left : sky.narrowLeft}%`,
    top: `${place.top}%`,
  } as CSSProperties
  const positionStyles =
    'absolute left-(--sun-left) -translate-x-1/2 -translate-y-1/2 rounded-pill @max-[640px]:left-(--sun-narrow)'

  return (
    <div
      aria-hidden
      className="@container pointer-events-none absolute inset-0 isolate overflow-hidden"
      style={{ background: gradient }}
    >
      {!moon && (
        <div
          className={cx(positionStyles, GLOWS[size], 'mix-blend-soft-light horizon-glow')}
          style={position}
        />
      )}
      <div className="absolute inset-0" style={{ clipPath: `url(#${clip})` }}>
        <div
          className={cx(positionStyles, 'horizon-sun', moon ? 'size-9 opacity-60' : SUNS[size])}
          style={position}
        />
      </div>
      <svg
        viewBox="0 0 1200 152"
        preserveAspectRatio="none"
        className="absolute inset-x-0 bottom-0 w-full"
        style={{ height: `${share * 100}%` }}
      >
        {/*
         * Clips the sun to the sky above the back hill, so that it sets behind the hill. 1 unit is the whole drawing.
         */}
        <clipPath id={clip} clipPathUnits="objectBoundingBox">
          <path
            d={`${BACK_HILL}V-9999H0Z`}
            transform={`translate(0 ${1 - share}) scale(${1 / 1200} ${share / 152})`}
          />
        </clipPath>
        <path d={`${BACK_HILL}V152H0Z`} fillOpacity={0.2} />
        <path d={FRONT_HILL} fillOpacity={0.27} />
      </svg>
    </div>
  )
}

function useSky() {
  const [sky, setSky] = useState(() => skyAt(new Date()))
  useEffect(() => {
    const timer = setInterval(() => setSky(skyAt(new Date())), UPDATE_INTERVAL)
    return () => clearInterval(timer)
  }, [])
  return sky
}
