const MINUTE = 60_000
/** Changes often come in groups. Nothing has to be checked before they are on screen. */
const SOON_MS = 100

interface Repeated {
  /** Runs the job again after a change. */
  runSoon: () => void
  stop: () => void
}

/**
 * Runs a job now, at the start of every minute and after changes, but never twice at the same time. After an error, it
 * runs again at the next of these occasions. After each `await`, the job should check whether it is still `wanted`.
 */
export function repeat(job: (wanted: () => boolean) => Promise<void>): Repeated {
  let stopped = false
  let running = false
  let soonTimer: ReturnType<typeof setTimeout> | undefined

  async function run() {
    if (running || stopped) return
    running = true
    await job(() => !stopped).catch(() => undefined)
    running = false
  }
  function runSoon() {
    clearTimeout(soonTimer)
    soonTimer = setTimeout(() => (running ? runSoon() : void run()), SOON_MS)
  }
  let timer: ReturnType<typeof setTimeout>
  function tick() {
    timer = setTimeout(tick, MINUTE - (Date.now() % MINUTE))
    void run()
  }
  tick()

  return {
    runSoon,
    stop() {
      stopped = true
      clearTimeout(timer)
      clearTimeout(soonTimer)
    },
  }
}
