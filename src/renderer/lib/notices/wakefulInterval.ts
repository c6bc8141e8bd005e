import { capabilities } from '@platform'

/**
 * An interval that is in time on a hidden page as well. After some minutes, browsers run the timers of such a page once
 * a minute, but not those of its workers. Answers how to end it.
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
