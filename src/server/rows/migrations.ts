import type { Migration } from '../store/migrate.ts'

/** The tables of the page types' rows. */
export const rowMigrations: readonly Migration[] = []
