const MINUTE = 60_000
/** Changes often come in groups, and none of them has to be looked at before it is on screen. */
const SOON_MS = 100

interface Repeated {
  /** Runs the job once more, for something that changed. */
  soon: () => void
  stop: () => void
}

/**
 * Runs a job now, as every minute begins, and when something changed, but never twice at a time. One that failed has
 * to wait for the next occasion. After an await the job asks whether it is still wanted.
 */
export function repeat(job: (wanted: () => boolean) => Promise<void>): Repeated {
  let stopped = false
  let running = false
  let changed: ReturnType<typeof setTimeout> | undefined

  async function run() {
    if (running || stopped) return
    running = true
    await job(() => !stopped).catch(() => undefined)
    running = false
  }
  function soon() {
    clearTimeout(changed)
    changed = setTimeout(() => (running ? soon() : void run()), SOON_MS)
  }
  let timer: ReturnType<typeof setTimeout>
  function tick() {
    timer = setTimeout(tick, MINUTE - (Date.now() % MINUTE))
    void run()
  }
  tick()

  return {
    soon,
    stop() {
      stopped = true
      clearTimeout(timer)
      clearTimeout(changed)
    },
  }
}
