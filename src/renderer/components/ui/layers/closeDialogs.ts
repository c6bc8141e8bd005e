import { useEffect, useEffectEvent } from 'react'

const open = new Set<() => void>()

/** Closes all dialogs as their close buttons would, before something else opens in the window. */
export function closeDialogs(): void {
  for (const close of [...open]) close()
}

export function useRegisterDialog(
  isOpen: boolean | undefined,
  onOpenChange: ((open: boolean) => void) | undefined,
): void {
  const close = useEffectEvent(() => onOpenChange?.(false))
  useEffect(() => {
    if (!isOpen) return
    const own = () => close()
    open.add(own)
    return () => void open.delete(own)
  }, [isOpen])
}
