import { cx } from '@/lib/cx'

/** For controls that have a glass background on a banner, but none in a plain page header. */
export const bannerItemStyles = cx(
  'h-7 rounded-field text-[12.5px]/4 text-muted-foreground',
  'in-[[data-banner=gradient]]:glass in-[[data-banner=image]]:glass-strong',
)

export const bannerButtonStyles = cx(
  bannerItemStyles,
  'flex items-center gap-1.5 px-2.5 font-medium focus-ring transition-colors [&_svg]:size-[15px]',
)
