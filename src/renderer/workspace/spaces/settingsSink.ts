/*
 * Sends settings patches with retries and sorts what fails. A conflict makes the tree be read
 * again; another refusal becomes a question to the user, unless the page is deleted. Failures are
 * thrown on, so the caller learns that the patch was not saved. Each page has one question id,
 * through which a later successful patch can resolve the question.
 */
import type { QueryClient } from '@tanstack/react-query'
import { errorMessage } from '@/lib/server/api'
import {
  dropSettings,
  pendingKeys,
  resendSettings,
  type PageSettingsSink,
} from '@/lib/settings/pageSettingsSync'
import { withRetry, isDeleted, isConflict, isRefusal } from '../records/sending/errors'
import { addRefused, resolveRefused } from '../records/sending/refused'
import { isClosing } from '../records/sending/outbox'
import { workspace } from './api'
import { spacesKey } from './operations'
import { findPage, type Tree } from './tree'

const questionId = (pageId: string) => `settings ${pageId}`

/** Sends page settings to the server. Refused ones stay on this machine until the user has decided about them. */
export function createSettingsSink(client: QueryClient): PageSettingsSink {
  const refetch = (throwOnError = false) =>
    client.invalidateQueries({ queryKey: spacesKey }, { throwOnError })

  function ask(pageId: string, reason: string) {
    // The name is looked up once, so the question keeps it even if the page leaves the tree later.
    const name = findPage(client.getQueryData<Tree>(spacesKey) ?? [], pageId)?.page.name ?? 'Untitled'
    addRefused({
      reason,
      retry: () => resendSettings(pageId),
      removeFromScreen() {
        // Without this return, a removal while the window closes would drop settings that are
        // still pending.
        if (isClosing()) return
        dropSettings(pageId)
        void refetch()
      },
      entry: {
        id: questionId(pageId),
        list: JSON.stringify([pageId]),
        serialize: () => null,
        summary: () => ({ name: `The settings of “${name}”`, text: '' }),
      },
    })
  }

  return async (pageId, patch, base) => {
    try {
      await withRetry(() => workspace.patchPageSettings(pageId, patch, base))
      // A patch has whole records, so it includes the changes to them that were refused before.
      const isSaved = (key: string) =>
        Object.keys(patch).some((type) => key === `nuvra:${type}-settings:${pageId}`)
      // The question is resolved only if this patch covers each key still pending for the page.
      // With two types pending, saving one of them leaves it open.
      if ([...pendingKeys(pageId)].every(isSaved)) resolveRefused(questionId(pageId))
    } catch (error) {
      // Waits for the reread, so that newer settings have been read before the caller hears of the
      // conflict.
      if (isConflict(error)) await refetch(true)
      else if (isRefusal(error) && !isDeleted(error)) ask(pageId, errorMessage(error))
      throw error
    }
  }
}
