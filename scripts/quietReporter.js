import { DefaultReporter } from 'vitest/node'

/** Prints only failures and the output of tests. The totals are sent to the parent process. */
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
      // A file that fails to load has no tests to count.
      tally.failed += count('failed', module) || (module.ok() ? 0 : 1)
    }
    process.send?.(tally)
  }
}
