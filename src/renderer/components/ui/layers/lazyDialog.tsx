import type { ComponentType } from 'react'
import { ErrorBoundary } from '@/lib/ErrorBoundary'
import { lazyLayer } from '@/lib/lazyPage'

const FailedDialog = lazyLayer(async () => (await import('./FailedDialog')).FailedDialog)

/** Dialogs have one of these. */
interface Closable {
  onOpenChange?: ((open: boolean) => void) | undefined
  onClose?: (() => void) | undefined
}

/**
 * Like `lazyLayer`, for a dialog or a menu. If it cannot be shown, a small dialog says so. `name` begins that sentence,
 * such as "The settings".
 */
export function lazyDialog<Props extends Closable>(
  name: string,
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props & { open: boolean }> {
  const Layer = lazyLayer(load)
  return function LazyDialog(props: Props & { open: boolean }) {
    const close = () => {
      props.onOpenChange?.(false)
      props.onClose?.()
    }
    return (
      <ErrorBoundary
        resetKey={String(props.open)}
        fallback={(retry) => <FailedDialog open={props.open} name={name} onClose={close} onRetry={retry} />}
      >
        <Layer {...props} />
      </ErrorBoundary>
    )
  }
}
