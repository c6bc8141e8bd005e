/** The order once the dragged row stands beside the target; nothing when either of them is gone. */
export function besideTarget(
  order: readonly string[],
  draggedId: string,
  targetId: string,
  after: boolean,
): string[] | null {
  const rest = order.filter((id) => id !== draggedId)
  const at = rest.indexOf(targetId)
  if (at < 0 || rest.length === order.length) return null
  return rest.toSpliced(at + (after ? 1 : 0), 0, draggedId)
}
