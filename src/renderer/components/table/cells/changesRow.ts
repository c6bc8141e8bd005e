import type { FieldSpec } from '@/components/table/types'

/** Whether a patch changes the row. By default, null and undefined are equal. */
export function changesRow<Row extends object, Patch extends object>(
  field: FieldSpec<Row, Patch>,
  patch: Patch,
  row: Row,
): boolean {
  if (field.changed) return field.changed(patch, row)
  const now = row as Record<string, unknown>
  return Object.entries(patch).some(([key, value]) => (value ?? null) !== (now[key] ?? null))
}
