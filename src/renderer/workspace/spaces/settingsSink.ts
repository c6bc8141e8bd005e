import type { QueryClient } from '@tanstack/react-query'
import { errorMessage } from '@/lib/server/api'
import { dropSettings, resendSettings, type PageSettingsSink } from '@/lib/settings/pageSettingsSync'
import { withRetry, isDeleted, isConflict, isRefusal } from '../records/sending/errors'
import { addRefused } from '../records/sending/refused'
import { isClosing } from '../records/sending/outbox'
import { workspace } from './api'
import { spacesKey } from './operations'
import { findPage, type Tree } from './tree'

/** Sends page settings to the server. Refused ones stay on this machine until the user has decided about them. */
export function createSettingsSink(client: QueryClient): PageSettingsSink {
  const refetch = (throwOnError = false) =>
    client.invalidateQueries({ queryKey: spacesKey }, { throwOnError })

  function ask(pageId: string, reason: string) {
    const name = findPage(client.getQueryData<Tree>(spacesKey) ?? [], pageId)?.page.name ?? 'Untitled'
    addRefused({
      reason,
      retry: () => resendSettings(pageId),
      removeFromScreen() {
        if (isClosing()) return
        dropSettings(pageId)
        void refetch()
      },
      entry: {
        id: `settings ${pageId}`,
        list: JSON.stringify([pageId]),
        serialize: () => null,
        summary: () => ({ name: `The settings of “${name}”`, text: '' }),
      },
    })
  }

  return async (pageId, patch, base) => {
    try {
      await withRetry(() => workspace.patchPageSettings(pageId, patch, base))
    } catch (error) {
      if (isConflict(error)) await refetch(true)
      else if (isRefusal(error) && !isDeleted(error)) ask(pageId, errorMessage(error))
      throw error
    }
  }
}
