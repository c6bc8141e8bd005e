import type { Shell, ShellHandlers } from '../port.ts'

export type Availability = { ok: true } | { ok: false; reason: string }

/** Whether this machine can show the native window; the reason is one plain sentence. */
export function nativeShellAvailable(): Promise<Availability> {
  return Promise.resolve({ ok: false, reason: 'The native window is not built yet.' })
}

/** Starts the program that owns the window; the window itself comes with `open`. */
export function startNativeShell(handlers: ShellHandlers): Promise<Shell> {
  void handlers
  return Promise.reject(new Error('The native window is not built yet.'))
}
