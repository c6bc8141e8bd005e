import { Check, Undo2 } from 'lucide-react'
import type { SharedItems } from '@/components/page/rows/rowMenu'
import type { MenuItems } from '@/lib/menu'
import { isDone, type Goal } from './model'

interface GoalMenuContext {
  locked: boolean
  onToggleAchieved: (goal: Goal) => void
}

/** The menu of a goal in the table and in the diagram. In the diagram, `items` has no `rename`. */
export function goalMenu(
  goal: Goal,
  { locked, onToggleAchieved }: GoalMenuContext,
  items: Partial<SharedItems>,
): MenuItems {
  if (locked) return [items.open]
  const done = isDone(goal)
  return [
    items.open,
    {
      id: 'achieved',
      label: done ? 'Mark not achieved' : 'Mark achieved',
      icon: done ? Undo2 : Check,
      onSelect: () => onToggleAchieved(goal),
    },
    items.rename,
    items.addLine,
    items.duplicate,
    items.move,
    items.remove,
  ]
}
