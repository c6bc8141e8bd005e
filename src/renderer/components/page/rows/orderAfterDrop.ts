/**
 * Returns the new order of all ids after a row was dropped next to the target, or null if one of the two no longer
 * exists. With `shown`, the ids on screen, the visible rows take that order, and hidden rows keep their places.
 */
export function orderAfterDrop(
  order: readonly string[],
  draggedId: string,
  targetId: string,
  after: boolean,
  shown = order,
): string[] | null {
  const known = new Set(order)
  const rest = shown.filter((id) => id !== draggedId && known.has(id))
  const at = rest.indexOf(targetId)
  if (at < 0 || !known.has(draggedId)) return null
  const next = rest.toSpliced(at + (after ? 1 : 0), 0, draggedId)
  const moving = new Set(next)
  const places = next.values()
  return order.map((id) => (moving.has(id) ? (places.next().value ?? id) : id))
}
