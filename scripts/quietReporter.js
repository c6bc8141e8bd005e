import { DefaultReporter } from 'vitest/node'

/** Prints failures and what tests print themselves, nothing else. The totals go to the process that started the run. */
export default class QuietReporter extends DefaultReporter {
  constructor() {
    super({ summary: false })
  }

  /** @override @param {import('vitest/node').Vitest} vitest */
  onInit(vitest) {
    this.ctx = vitest
  }

  /** @override */
  printTestModule() {}

  /** @override */
  reportTestSummary() {}

  /** @override @param {Parameters<DefaultReporter['onTestRunEnd']>} run */
  onTestRunEnd(...run) {
    super.onTestRunEnd(...run)
    const [modules] = run
    /** @param {'passed' | 'failed' | 'skipped'} state @param {import('vitest/node').TestModule} module */
    const count = (state, module) => [...module.children.allTests(state)].length
    const tally = { passed: 0, failed: 0, skipped: 0 }
    for (const module of modules) {
      tally.passed += count('passed', module)
      tally.skipped += count('skipped', module)
      // A file that does not even load has no tests to count.
      tally.failed += count('failed', module) || (module.ok() ? 0 : 1)
    }
    process.send?.(tally)
  }
}
