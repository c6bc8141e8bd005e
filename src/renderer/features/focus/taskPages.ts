import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'

export interface TaskPage extends Page {
  spaceName: string
}

export const sourceLabel = ({ spaceName, name }: Pick<TaskPage, 'spaceName' | 'name'>) =>
  spaceName ? `${spaceName} / ${name}` : name

/** Every page of tasks, and the one that a focus page draws its shortlist from: the first while none is chosen. */
export function useTaskPages(chosenId: string | null) {
  const { spaces } = useSpaces()
  const pages = spaces.flatMap((space) =>
    space.pages
      .filter(({ typeId }) => typeId === 'tasks')
      .map((page): TaskPage => ({ ...page, spaceName: space.name })),
  )
  return { pages, source: pages.find(({ id }) => id === chosenId) ?? pages[0] }
}
