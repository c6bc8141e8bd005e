/**
 * The order once the dragged row stands beside the target; nothing when either of them is gone. With `shown`, the rows
 * on screen, it becomes theirs, and all others keep their places.
 */
export function besideTarget(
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
