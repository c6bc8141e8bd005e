/*
 * Bundles the state behind the actions on one space: renaming it, confirming its deletion and
 * adding a page. The menu entries and the start functions only switch that state on. The caller
 * therefore has to render `dialogs`, and an input with the `renaming` props while they are set, or
 * an action would have no visible effect. The space itself changes only when the user confirms or
 * commits.
 */
import { useState } from 'react'
import { LIMITS } from '../../../shared/limits.ts'
import { ConfirmDialog } from '@/components/ui/layers/ConfirmDialog'
import { useSpaceActions } from '@/workspace/pageActions'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Space } from '@/workspace/types'
import type { Expansion } from './expansion'
import { useRenaming } from '@/components/ui/fields/NameInput'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'
import { counted } from '@/lib/counted'

const NewPageDialog = lazyDialog(
  'The list of page types',
  async () => (await import('@/app/spaces/NewPageDialog')).NewPageDialog,
)

function deleteWarning({ pages }: Space): string {
  // An empty space gets its own sentence, so the warning does not mention a count of zero.
  if (pages.length === 0) return 'This space will be deleted. This cannot be undone.'
  const count = counted(pages.length, 'page')
  return `This space and its ${count} will be deleted. This cannot be undone.`
}

/** Everything that can be done with a space, wherever the sidebar shows it. */
export function useSpaceControls(space: Space, expansion: Expansion) {
  const { renameSpace, deleteSpace } = useSpaces()
  const { openPage } = useTabs()
  const { renaming, startRenaming, endRenaming, takesFocus } = useRenaming()
  const [confirmingDelete, setConfirmingDelete] = useState(false)
  const [creating, setCreating] = useState(false)
  const menu = useSpaceActions(space.id, {
    onNewPage: () => setCreating(true),
    onRename: startRenaming,
    onDelete: () => setConfirmingDelete(true),
  })

  return {
    menu,
    startCreating: () => setCreating(true),
    startRenaming,
    takesFocus,
    /** The props of the input that replaces the header while the space is renamed. */
    renaming: renaming && {
      name: space.name,
      limit: LIMITS.name,
      onCommit: (text: string) => {
        const name = text.trim()
        // Spaces around the name are removed: "  Work " is saved as "Work". If nothing is left,
        // the old name stays, and the field closes in both cases.
        if (name) renameSpace(space.id, name)
        endRenaming()
      },
      onCancel: endRenaming,
    },
    dialogs: (
      <>
        <ConfirmDialog
          open={confirmingDelete}
          onOpenChange={setConfirmingDelete}
          title={`Delete "${space.name}"?`}
          description={deleteWarning(space)}
          onConfirm={() => deleteSpace(space.id)}
        />
        <NewPageDialog
          open={creating}
          spaceId={creating ? space.id : null}
          onOpenChange={setCreating}
          onCreated={(page) => {
            // The new page would be hidden in the sidebar if its space were closed, so the space
            // is opened whatever its stored state or default.
            expansion.expand(space.id)
            openPage(page.id)
          }}
        />
      </>
    ),
  }
}
