import type { QueryClient } from '@tanstack/react-query'
import { errorMessage } from '@/lib/server/api'
import { dropSettings, resendSettings, type PageSettingsSink } from '@/lib/settings/pageSettingsSync'
import { insist, isGone, isOvertaken, isRefusal } from '../records/sending/answers'
import { keepRefused } from '../records/sending/refused'
import { isLeaving } from '../records/sending/unsent'
import { workspace } from './api'
import { spacesKey } from './operations'
import { findPage, type Tree } from './tree'

/** Brings page settings to the server. Those that it refuses stay on this machine until the user has decided. */
export function createSettingsSink(client: QueryClient): PageSettingsSink {
  const reread = (throwOnError = false) => client.invalidateQueries({ queryKey: spacesKey }, { throwOnError })

  function ask(pageId: string, reason: string) {
    const name = findPage(client.getQueryData<Tree>(spacesKey) ?? [], pageId)?.page.name ?? 'Untitled'
    keepRefused({
      reason,
      again: () => resendSettings(pageId),
      drop() {
        if (isLeaving()) return
        dropSettings(pageId)
        void reread()
      },
      kept: {
        id: `settings ${pageId}`,
        list: JSON.stringify([pageId]),
        describe: () => null,
        about: () => ({ name: `The settings of “${name}”`, text: '' }),
      },
    })
  }

  return async (pageId, patch, over) => {
    try {
      await insist(() => workspace.patchPageSettings(pageId, patch, over))
    } catch (error) {
      if (isOvertaken(error)) await reread(true)
      else if (isRefusal(error) && !isGone(error)) ask(pageId, errorMessage(error))
      throw error
    }
  }
}
