/*
 * Runs the actions of `useSpaces` against a simulated server and checks what is on screen, what is
 * sent, and what happens after a refusal, a lost response or a restart. Before each test, `server`
 * gets a small tree and the workspace calls are replaced by spies. Most changes land in `requests`
 * and stay open until the test settles them, and accepting one can alter `server`, from which the
 * tree is read again. `Screen` copies the provider's latest value into `spaces`, so a test has to
 * go through that variable after each step instead of keeping an older value.
 */
import { act, renderHook, waitFor } from '@testing-library/react'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { aPage, aSpace, nora, renderInWorkspace } from '../../../../test/renderer/render'
import { settle } from '../../../../test/renderer/heldServer'
import { settingsFingerprint } from '../../../shared/fingerprint.ts'
import { displayName, useMe } from '@/lib/server/account'
import { api, ApiError } from '@/lib/server/api'
import { isUnavailable, noteStatus, useAppStatus } from '@/lib/server/serverStatus'
import { pageSettingsKey, usePageSettingsStore } from '@/lib/settings/pageSettings'
import { copyBannerImage, readBannerImage } from '../banners'
import { discardRefused, addRefused, retryRefused, useRefused } from '../records/sending/refused'
import { pendingLists } from '../records/sending/outbox'
import type { Space } from '../types'
import { workspace } from './api'
import { spacesKey } from './operations'
import { useSpaces } from './SpacesProvider'
import type { Spaces } from './SpacesProvider'

/** The server's tree, and the requests that a test has yet to answer. */
let server: Space[]
/**
 * In the order of sending. Answered requests stay in the list, so the index of a request holds for
 * the whole test unless the test removes entries itself.
 */
let requests: (Record<'accept' | 'refuse' | 'lose' | 'cut', () => void> & { what: string })[]
/** The idempotency keys of the requests that create pages. */
let keys: (string | undefined)[]
/**
 * Set anew whenever `Screen` renders.
 */
let spaces: Spaces
let account: string

/**
 * A promise of `never` fits the return type of any call that it stands in for.
 */
const holdRequest = (what: string, apply: () => unknown = () => undefined) =>
  new Promise<never>((resolve, reject) => {
    requests.push({
      what,
      // `apply` runs when the request is answered, not when it is sent. Until then a fresh read of
      // the tree still shows the old state.
      accept: () => resolve(apply() as never),
      // An `ApiError` is an answer from the server, whereas the `TypeError` below is what `fetch`
      // rejects with when there is none. The tests expect the first to need the user and the
      // second to be tried again.
      refuse: () => reject(new ApiError(403, { detail: 'refused' })),
      /** The server does it, but its response is lost. */
      lose: () => {
        apply()
        reject(new TypeError('Failed to fetch'))
      },
      // The same error as for a lost response, but the server has not made the change. The sender
      // cannot tell the two apart.
      cut: () => reject(new TypeError('Failed to fetch')),
    })
  })
/** Runs an action and waits until its effects are on screen. */
const actAndSettle = (action: () => unknown) =>
  act(async () => {
    await action()
    // One answer can set off further steps, such as the next waiting request or another read of
    // the tree, so a single turn may not be enough.
    for (let turn = 0; turn < 5; turn++) await settle()
  })
/**
 * An index without a request does nothing, which lets a test answer a request that may not have
 * been sent.
 */
const answer = (index: number, outcome: 'accept' | 'refuse' | 'lose') =>
  actAndSettle(() => requests[index]?.[outcome]())

/**
 * Returns the live object in `server`, so assigning to it changes what the next read delivers.
 */
const page = (id: string) => server.flatMap((space) => space.pages).find((candidate) => candidate.id === id)

beforeEach(() => {
  requests = []
  keys = []
  // 'Studio' is a favourite and is listed before 'Home'. That is why its pages come first in the
  // names that the tests expect.
  server = [
    aSpace('s1', 'Home', [aPage('1', 'tasks', { name: 'One' }), aPage('2', 'notes', { name: 'Two' })]),
    aSpace('s2', 'Studio', [], { favorite: true }),
  ]
  vi.spyOn(api, 'get').mockResolvedValue(nora)
  // Each read hands out a copy. With the objects themselves, later changes to `server` would show
  // up on screen without having been read.
  vi.spyOn(workspace, 'listSpaces').mockImplementation(() => Promise.resolve(structuredClone(server)))
  vi.spyOn(workspace, 'updatePage').mockImplementation((id, patch) =>
    holdRequest(`${id} ${JSON.stringify(patch)}`, () => Object.assign(page(id) ?? {}, patch)),
  )
  // Accepting a deletion does not remove the page from `server`.
  vi.spyOn(workspace, 'deletePage').mockImplementation((id) => holdRequest(`delete ${id}`))
  vi.spyOn(workspace, 'createPage').mockImplementation((spaceId, { typeId, name }, key) => {
    keys.push(key)
    return holdRequest(`create ${name}`, () => {
      // Creating is repeatable: if an earlier attempt has already made the page, the same one is
      // returned and no second one is added.
      const created = page('new') ?? aPage('new', typeId, { name })
      if (!page('new')) server.find((space) => space.id === spaceId)?.pages.push(created)
      return created
    })
  })
})

function Screen() {
  const current = useSpaces()
  const { data } = useMe()
  // The callback is a new function on each render, so React calls it after every commit, and the
  // variables hold what is really on screen. `void` keeps it from returning the array.
  return <p ref={() => void ([spaces, account] = [current, displayName(data)])} />
}
const open = () => renderInWorkspace(<Screen />, { spaces: structuredClone(server) })
const names = () => spaces.spaces.flatMap((space) => space.pages.map(({ name }) => name))

describe('a change to the workspace', () => {
  it('shows at once, and is rolled back alone when it is refused', async () => {
    open()
    // The page that moves to 'Studio' comes first afterwards. Request 0 is the renaming of page 1;
    // its refusal must leave both changes to page 2 in place.
    await actAndSettle(() => {
      spaces.renamePage('1', 'Uno')
      spaces.renamePage('2', 'Due')
      spaces.movePage('2', 's2')
    })
    expect(names()).toEqual(['Due', 'Uno'])
    await answer(0, 'refuse')
    expect(names()).toEqual(['Due', 'One'])
  })

  it('is not hidden by a tree that was read before the server had the change', async () => {
    const { queries } = open()
    await actAndSettle(() => spaces.renamePage('1', 'Uno'))
    // The server has not applied the name yet, so this read brings back 'One', and the open change
    // must still be laid over it.
    await actAndSettle(() => queries.invalidateQueries())
    expect(names()).toEqual(['Uno', 'Two'])

    // Taken before the rename is accepted and delivered after it, as by a slow read that overlaps
    // with the change.
    const before = structuredClone(server)
    let arrive: () => void = () => undefined
    vi.mocked(workspace.listSpaces).mockReturnValueOnce(
      new Promise((resolve) => {
        arrive = () => resolve(before)
      }),
    )
    // Not awaited here, since it cannot finish before `arrive` is called.
    const reading = queries.invalidateQueries()
    await answer(0, 'accept')
    await actAndSettle(() => {
      arrive()
      return reading
    })
    expect(names()).toEqual(['Uno', 'Two'])
  })

  it('is sent after the earlier change to the same page', async () => {
    open()
    await actAndSettle(() => {
      spaces.togglePageFavorite('1')
      spaces.togglePageFavorite('1')
      spaces.togglePageLock('2')
    })
    // The second change to page 1 is held back while the first is open; page 2 does not have to
    // wait for it.
    expect(requests.map(({ what }) => what)).toEqual(['1 {"favorite":true}', '2 {"locked":true}'])
    await answer(0, 'accept')
    // The second toggle started from the value on screen, not from the server's, and so turns the
    // favourite off again.
    expect(requests[2]?.what).toBe('1 {"favorite":false}')
  })

  it.each(['accept', 'refuse'] as const)(
    'deletes a space only once a page has moved out of it (answer to the move: %s)',
    async (outcome) => {
      vi.spyOn(workspace, 'deleteSpace').mockImplementation((id) => holdRequest(`delete ${id}`))
      open()
      await actAndSettle(() => {
        spaces.movePage('1', 's2')
        spaces.deleteSpace('s1')
      })
      // Page 'Two' disappears with its space at once, but only the move has been sent. If the move
      // is refused, the deletion must not follow, because page 'One' would still be in the space.
      expect([names(), requests.length]).toEqual([['One'], 1])
      await answer(0, outcome)
      expect(requests.slice(1).map(({ what }) => what)).toEqual(outcome === 'accept' ? ['delete s1'] : [])
    },
  )

  it('does not delete a space when a page could not move out of it, although a later change to it succeeded', async () => {
    vi.spyOn(workspace, 'deleteSpace').mockImplementation((id) => holdRequest(`delete ${id}`))
    open()
    await actAndSettle(() => {
      spaces.movePage('1', 's2')
      spaces.togglePageFavorite('1')
      spaces.deleteSpace('s1')
    })
    await answer(0, 'refuse')
    await answer(1, 'accept')
    // Only the move and the favourite were sent. The success of the last change to the page does
    // not make up for the refused move.
    expect(requests).toHaveLength(2)
  })

  it('is not shown to the next user', async () => {
    const { queries } = open()
    await actAndSettle(() => spaces.renamePage('1', 'Uno'))
    server = [aSpace('s9', 'Theirs', [aPage('9', 'tasks', { name: 'Nine' })])]
    // Emptying the query cache stands for the change of user. The answer to the first user's
    // rename arrives afterwards and must not touch the new tree.
    await actAndSettle(() => queries.clear())
    await actAndSettle(() => spaces.touchPage('9'))
    await answer(0, 'refuse')
    expect(names()).toEqual(['Nine'])
  })
})

it('shows a new page once the tree has been read again, and creates only one when a response is lost', async () => {
  open()
  const created = spaces.addPage('s2', 'tasks', '')
  // Unlike a rename, a new page does not appear before the server has answered.
  expect(names()).toEqual(['One', 'Two'])
  await answer(0, 'lose')
  await waitFor(() => expect(requests).toHaveLength(2))
  // The repeated request carries the key of the first, by which a server can recognise that it has
  // already created this page.
  expect(keys[0]).toBe(keys[1])
  await answer(1, 'accept')
  await expect(created).resolves.toMatchObject({ id: 'new', name: 'Tasks' })
  expect(names()).toEqual(['Tasks', 'One', 'Two'])
})

describe('a refused change', () => {
  it('waits for the user, who can retry it', async () => {
    open()
    const { result: refused } = renderHook(useRefused)
    const created = vi.fn()
    await actAndSettle(() => {
      spaces.renamePage('1', 'Uno')
      void spaces.addPage('s2', 'tasks', '').then(created)
    })
    await answer(0, 'refuse')
    await answer(1, 'refuse')
    // Both refusals are listed with the `detail` of the server's error as the reason.
    expect(refused.current.map(({ reason }) => reason)).toEqual(['refused', 'refused'])
    await actAndSettle(retryRefused)
    // A retried rename shows at once again, while the new page still waits for its answer.
    expect(names()).toEqual(['Uno', 'Two'])
    await answer(2, 'accept')
    await answer(3, 'accept')
    // The promise from the first `addPage` call outlives the refusal and resolves once, after the
    // retry succeeds.
    expect([names(), created.mock.calls.length]).toEqual([['Tasks', 'Uno', 'Two'], 1])
  })

  it('is dropped when its page is deleted, as are refused changes to the rows of that page', async () => {
    open()
    const { result: refused } = renderHook(useRefused)
    const summaryOf = (name: string) => () => ({ name, text: '' })
    // `list` names the rows that an entry belongs to by page type and page id; this is how the
    // entries of page 1 can be told from those of page 2.
    const entry = { id: 'k', serialize: () => null }
    act(() => {
      addRefused({
        reason: 'No',
        entry: { ...entry, list: '["tasks","1"]', summary: summaryOf('A row of One') },
      })
      addRefused({
        reason: 'No',
        entry: { ...entry, list: '["tasks","2"]', summary: summaryOf('A row of Two') },
      })
    })
    // A change that an earlier window has left in the outbox.
    const left = { id: 'left', list: '["tasks","1"]', at: 1, version: 1 }
    localStorage.setItem('nuvra:unsent-changes:left', JSON.stringify(left))
    await actAndSettle(() => spaces.renamePage('1', 'Uno'))
    await answer(0, 'refuse')
    await actAndSettle(() => spaces.deletePage('1'))
    await answer(1, 'accept')
    // Both the refused rename and the row of 'One' are gone with the page, and only the entry of
    // the other page is left.
    expect(refused.current.map((write) => write.entry?.summary().name)).toEqual(['A row of Two'])
    expect(pendingLists()).toEqual([])
    // The refused entries are held outside the rendered tree, so they are cleared by hand at the
    // end.
    act(discardRefused)
  })

  // The number is the total of requests: 2 means that the retry sent the deletion again, 1 that it
  // did not.
  it.each([
    ['deletes a space that was renamed since', () => Object.assign(server[0] ?? {}, { name: 'Flat' }), 2],
    ['keeps a space that has got a page since', () => server[0]?.pages.push(aPage('3', 'tasks')), 1],
  ])('on a retry, %s', async (_, change, count) => {
    vi.spyOn(workspace, 'deleteSpace').mockImplementation((id) => holdRequest(`delete ${id}`))
    const { queries } = open()
    await actAndSettle(() => spaces.deleteSpace('s1'))
    await answer(0, 'refuse')
    change()
    // The retry judges by the tree on screen, so the server's change has to be read first.
    await actAndSettle(() => queries.invalidateQueries())
    await actAndSettle(retryRefused)
    expect(requests).toHaveLength(count)
  })

  it('does not replace a later one on a retry', async () => {
    open()
    for (const [index, name] of ['Uno', 'Eins'].entries()) {
      await actAndSettle(() => spaces.renamePage('1', name))
      await answer(index, 'refuse')
    }
    await actAndSettle(retryRefused)
    // The refused 'Uno' must not win over 'Eins', whether the retry sends one request or two;
    // answering a missing one has no effect.
    await answer(2, 'accept')
    await answer(3, 'accept')
    expect(names()).toEqual(['Eins', 'Two'])
  })

  it('is dropped on a retry when somebody else has changed the same value since', async () => {
    const { queries } = open()
    await actAndSettle(() => spaces.renamePage('1', 'Uno'))
    await answer(0, 'refuse')
    // The name was 'One' when the user changed it. Now that it is 'Eins', sending 'Uno' would
    // overwrite somebody else's work, so the single request stays the only one.
    Object.assign(page('1') ?? {}, { name: 'Eins' })
    await actAndSettle(() => queries.invalidateQueries())
    await actAndSettle(retryRefused)
    expect([names(), requests.length]).toEqual([['Eins', 'Two'], 1])
  })
})

it('sends changes at the next start that had no response when the window closed', async () => {
  const { unmount } = open()
  await actAndSettle(() => {
    spaces.renamePage('1', 'Uno')
    spaces.renamePage('2', 'Due')
    void spaces.addPage('s2', 'tasks', '')
  })
  // Comes before the requests fail, as when a browser closes a window and cuts its open
  // connections. `pageshow` below ends that state, because the second start runs in the same
  // window object.
  dispatchEvent(new Event('pagehide'))
  // `splice` empties the list while the loop runs over the removed requests, so numbering starts
  // at 0 again for the next start.
  for (const request of requests.splice(0)) await actAndSettle(request.cut)
  unmount()
  dispatchEvent(new Event('pageshow'))

  // Page 2 gets another name in the meantime, so its unsent 'Due' is given up and 'Zwei' stays.
  Object.assign(page('2') ?? {}, { name: 'Zwei' })
  open()
  await waitFor(() => expect(requests).toHaveLength(2))
  // Sorted, because the order among different pages does not matter here.
  expect(requests.map(({ what }) => what).sort()).toEqual(['1 {"name":"Uno"}', 'create Tasks'])
  // The key survives the restart, so a creation whose response was lost would not be made twice.
  expect(keys[0]).toBe(keys[1])
  await answer(0, 'accept')
  await answer(1, 'accept')
  expect(names()).toEqual(['Tasks', 'Uno', 'Zwei'])
  expect(pendingLists()).toEqual([])
})

describe('after changes without a response, the next start', () => {
  /** Makes changes that all fail, closes the window and opens it again. Returns what the user is asked about. */
  async function failAndRestart(...changes: (() => void)[]) {
    vi.spyOn(workspace, 'reorderPages').mockImplementation(() => holdRequest('reorder'))
    vi.useFakeTimers()
    const { unmount } = open()
    for (const change of changes) {
      await actAndSettle(change)
      // For ten simulated seconds per change, every attempt is cut off, including the repeated
      // ones that timers set off.
      for (let waited = 0; waited < 10; waited++) {
        for (const { cut } of requests.splice(0)) cut()
        await act(() => vi.advanceTimersByTimeAsync(1000))
      }
    }
    dispatchEvent(new Event('pagehide'))
    unmount()
    dispatchEvent(new Event('pageshow'))
    open()
    await act(() => vi.advanceTimersByTimeAsync(1000))
    return renderHook(useRefused).result.current.map(({ entry }) => entry?.summary().name)
  }

  it.each([
    ['a deletion', () => spaces.deletePage('1'), 'Deleting “One”'],
    ['a move', () => spaces.movePage('1', 's2'), 'Moving “One”'],
    ['a new order', () => spaces.reorderPages('s1', ['2', '1']), 'The order of the pages in “Home”'],
  ])('asks about %s', async (_, change, question) => {
    expect(await failAndRestart(change)).toEqual([question])
    // Nothing is sent before the user has decided; these changes could undo what has happened on
    // the server since.
    expect(requests).toEqual([])
  })

  it('sends the last name', async () => {
    const rename = (name: string) => () => spaces.renamePage('1', name)
    // Names are sent without asking, even after two renames in a row have failed.
    expect(await failAndRestart(rename('Uno'), rename('Eins'))).toEqual([])
    // Accepting a request can bring up the next, so the first entry is looked up anew each round
    // until none is left.
    for (let [next] = requests; next; [next] = requests) {
      requests.shift()
      await actAndSettle(next.accept)
    }
    expect(names()).toEqual(['Eins', 'Two'])
  })
})

it('keeps the banner image of a deleted page until the server has confirmed the deletion', async () => {
  localStorage.setItem('nuvra:banner-img:1', 'data:image/jpeg;base64,x')
  open()
  // Puts the page among the recent ones, from which the deletion must take it at once.
  await actAndSettle(() => spaces.touchPage('1'))
  await actAndSettle(() => spaces.deletePage('1'))
  expect(names()).toEqual(['Two'])
  expect(localStorage.getItem('nuvra:recents')).toBe('[]')
  await answer(0, 'refuse')
  // The refusal brings the page back, and its image has to be there still. It is kept only in this
  // machine's storage and could not be fetched again.
  expect([names(), readBannerImage('1')]).toEqual([['One', 'Two'], 'data:image/jpeg;base64,x'])

  await actAndSettle(() => spaces.deletePage('1'))
  await answer(1, 'accept')
  await waitFor(() => expect(readBannerImage('1')).toBeNull())
})

it('gives an unnamed page a name that its space does not use yet', async () => {
  const copy = vi.spyOn(workspace, 'copyPage').mockResolvedValue(null)
  // Both default names are taken: 'Tasks' leads to 'Tasks 2', and 'One (copy)' to 'One (copy) 2'.
  server[0]?.pages.push(aPage('3', 'tasks', { name: 'Tasks' }), aPage('4', 'tasks', { name: 'One (copy)' }))
  open()
  void spaces.addPage('s1', 'tasks')
  void spaces.duplicatePage('1')
  await waitFor(() => expect(requests[0]?.what).toBe('create Tasks 2'))
  expect(copy.mock.calls[0]?.[1]).toMatchObject({ name: 'One (copy) 2' })
})

it('gives a copy the default banner when the image is not on this machine', async () => {
  server[0]?.pages.push(aPage('3', 'trips', { name: 'Three', banner: { type: 'image', posY: 0.2 } }))
  // The server copies the banner setting along with the page, although the image itself was never
  // stored here. The copy therefore has to be changed afterwards to have no banner of its own.
  vi.spyOn(workspace, 'copyPage').mockImplementation((id, { name = '' }) =>
    Promise.resolve({ ...aPage('copy', 'trips'), banner: page(id)?.banner ?? null, name }),
  )
  open()
  const copied = spaces.duplicatePage('3')
  await waitFor(() => expect(requests[0]?.what).toBe('copy {"banner":null}'))
  await answer(0, 'accept')
  await copied
  expect(workspace.copyPage).toHaveBeenCalledWith(
    '3',
    { spaceId: 's1', name: 'Three (copy)', entries: true, setup: true },
    expect.any(String),
  )
  expect(copyBannerImage('3', 'copy')).toBe(false)
})

it('merges a changed setting into those that another computer has changed since', async () => {
  // The live page in `server`, so that the test can play the other computer by writing to its
  // settings.
  const own = server[0]?.pages[0]
  const key = pageSettingsKey('budget', '1')
  const load = (stored: unknown) => ({ view: 'table', opening: 0, limits: {}, ...(stored as object) })
  vi.spyOn(workspace, 'patchPageSettings').mockImplementation((_, patch, over = {}) => {
    const settings = own?.settings ?? {}
    // Answers like a server with a precondition: the patch is refused with 412 when the settings
    // it was based on no longer match the stored ones.
    if (settingsFingerprint(over, patch) !== settingsFingerprint(settings, patch))
      return Promise.reject(new ApiError(412, null))
    return Promise.resolve(Object.assign(settings, patch))
  })
  const { queries } = open()
  await actAndSettle(() => queries.invalidateQueries())
  const { result } = renderHook(() => usePageSettingsStore(key, load))
  // Written after the last read, so the update below starts from outdated settings and has to be
  // merged with these.
  Object.assign(own?.settings ?? {}, { budget: { opening: 500, limits: { food: 9 } } })
  await actAndSettle(() => result.current.update({ view: 'stats', limits: { fun: 1 } }))
  // `view` comes from this window and `opening` from the other computer. `limits` is merged entry
  // by entry, so both 'food' and 'fun' remain.
  const both = { view: 'stats', opening: 500, limits: { food: 9, fun: 1 } }
  await waitFor(() => expect(own?.settings).toEqual({ budget: both }))
  expect(result.current.settings).toEqual(both)
})

it('asks once about refused settings, and rolls them back when the user discards them', async () => {
  const key = pageSettingsKey('tasks', '1')
  const load = (stored: unknown) => ({ view: 'table', ...(stored as object) })
  Object.assign(server[0]?.pages[0]?.settings ?? {}, { tasks: { view: 'list' } })
  const patch = vi.spyOn(workspace, 'patchPageSettings').mockRejectedValue(new ApiError(403, null, 'No.'))
  const { queries } = open()
  await actAndSettle(() => queries.invalidateQueries())
  const { result } = renderHook(() => ({ store: usePageSettingsStore(key, load), refused: useRefused() }))
  await actAndSettle(() => result.current.store.update({ view: 'board' }))
  await actAndSettle(() => queries.invalidateQueries())
  // The settings were sent a second time and refused again, yet the user is asked only once.
  // Meanwhile the chosen view stays on screen.
  expect(patch).toHaveBeenCalledTimes(2)
  expect(result.current.store.settings.view).toBe('board')
  expect(result.current.refused.map(({ reason, entry }) => [entry?.summary().name, reason])).toEqual([
    ['The settings of “One”', 'No.'],
  ])
  await actAndSettle(discardRefused)
  // Back to the value on the server, not to the default 'table'.
  expect(result.current.store.settings.view).toBe('list')
})

it('stops asking about refused settings once a later change has saved them', async () => {
  const load = (stored: unknown) => ({ view: 'table', sort: '', ...(stored as object) })
  const patch = vi.spyOn(workspace, 'patchPageSettings').mockRejectedValue(new ApiError(403, null, 'No.'))
  open()
  const { result } = renderHook(() => ({
    tasks: usePageSettingsStore(pageSettingsKey('tasks', '1'), load),
    notes: usePageSettingsStore(pageSettingsKey('notes', '1'), load),
    refused: useRefused(),
  }))
  await actAndSettle(() => result.current.tasks.update({ view: 'board' }))
  patch.mockResolvedValue(null)
  await actAndSettle(() => result.current.notes.update({ view: 'board' }))
  // Saving the settings under another key of the same page does not settle the refused ones.
  expect(result.current.refused).toHaveLength(1)
  await actAndSettle(() => result.current.tasks.update({ sort: 'title' }))
  // The later change carries the refused `view` along with the new `sort`. Its success saves both,
  // and the question is no longer needed.
  expect(patch).toHaveBeenLastCalledWith('1', { tasks: { view: 'board', sort: 'title' } }, expect.anything())
  expect(result.current.refused).toEqual([])
})

it('reports a failure and stops loading when the server refuses to send the tree', async () => {
  vi.mocked(workspace.listSpaces).mockRejectedValue(new ApiError(500, null))
  const { queries } = open()
  vi.mocked(api.get).mockRejectedValue(new TypeError('Failed to fetch'))
  // Resetting drops the loaded data and reads again, so there is no earlier tree to fall back on.
  await actAndSettle(() => queries.resetQueries())
  expect([spaces.loading, spaces.failed, names(), account]).toEqual([false, true, [], ''])

  vi.mocked(workspace.listSpaces).mockResolvedValue(server)
  vi.mocked(api.get).mockResolvedValue(nora)
  // Only the tree is requested again, but the account has to recover as well.
  await actAndSettle(() => queries.refetchQueries({ queryKey: spacesKey }))
  expect([spaces.failed, names()]).toEqual([false, ['One', 'Two']])
  await waitFor(() => expect(account).toBe('Nora Hale'))
})

it('reports an unreachable server instead of showing an empty workspace', async () => {
  const { queries } = open()
  vi.mocked(workspace.listSpaces).mockRejectedValue(new TypeError('Failed to fetch'))
  await actAndSettle(() => queries.refetchQueries({ queryKey: spacesKey }))
  // With a tree already loaded, a failed refresh changes nothing on screen.
  expect([isUnavailable(), names()]).toEqual([false, ['One', 'Two']])
  await actAndSettle(() => queries.resetQueries())
  // Without one, the workspace counts as still loading rather than failed, unlike after the status
  // 500 in the test above.
  expect([isUnavailable(), spaces.loading, spaces.failed]).toEqual([true, true, false])

  // The server may also say so itself.
  vi.mocked(workspace.listSpaces).mockRejectedValue(new ApiError(503, null))
  await actAndSettle(() => queries.resetQueries())
  expect([spaces.loading, spaces.failed]).toEqual([true, false])
})

it('keeps the known reason on screen when the server does not respond', async () => {
  const { queries } = open()
  const { result } = renderHook(useAppStatus)
  // The server has given its reason here. The connection failure that follows carries none and
  // must not replace it.
  act(() => noteStatus(503, { code: 'maintenance', detail: 'Back at nine.' }))
  vi.mocked(workspace.listSpaces).mockRejectedValue(new TypeError('Failed to fetch'))
  await actAndSettle(() => queries.resetQueries())
  expect([spaces.loading, result.current?.message]).toEqual([true, 'Back at nine.'])
})
