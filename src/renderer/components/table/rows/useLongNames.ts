import { useLayoutEffect, type RefObject } from 'react'
import { useFonts } from '@/lib/useFonts'
import { usePhone } from '@/lib/useMediaQuery'

const LINE_HEIGHT = 18

/** On phones, marks the rows whose names take two lines, since they are laid out differently. */
export function useLongNames(body: RefObject<HTMLElement | null>): void {
  const phone = usePhone()
  useFonts()
  useLayoutEffect(() => {
    if (!phone || !body.current) return
    const titles = [...body.current.querySelectorAll<HTMLElement>('.dt-title')]
    const long = titles.map(({ offsetHeight }) => offsetHeight > LINE_HEIGHT)
    titles.forEach((title, index) => title.closest('.dt-row')?.toggleAttribute('data-long', long[index]))
  })
}
