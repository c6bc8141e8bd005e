import { capabilities } from '@platform'

/**
 * Starts an interval that is on time even while the window is hidden, and returns a function that stops it. After some
 * minutes, browsers run the timers of a hidden window only once a minute, but not those of a worker. So a worker also
 * causes a call twice a second while the window is hidden.
 */
export function wakefulInterval(run: () => void, ms: number): () => void {
  const timer = setInterval(run, ms)
  const pulse = capabilities.backgroundReminders
    ? null
    : new Worker(new URL('./pulse.ts', import.meta.url), { type: 'module' })
  pulse?.addEventListener('message', () => {
    if (document.hidden) run()
  })
  return () => {
    clearInterval(timer)
    pulse?.terminate()
  }
}
