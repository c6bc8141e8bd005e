import { queryOptions, useMutation, useQuery } from '@tanstack/react-query'
import { api, ApiError } from './api'
import { useAuth } from './auth'
import { accountId, getRefreshToken, setAccountId } from './session'
import { queryClient } from '../queryClient'

export interface Account {
  id: string
  email: string
  first_name?: string | undefined
  last_name?: string | undefined
  has_password: boolean
}

export const meKey = ['account', 'me'] as const

const ME = '/api/auth/me/'

/** The request to delete an account: the password or the typed phrase, and the user's reasons. */
export interface DeletionRequest {
  password?: string
  confirm?: string
  reasons: readonly string[]
  detail: string
  disliked: readonly string[]
  replacement: string
}

export const meQuery = queryOptions({
  queryKey: meKey,
  async queryFn({ signal }) {
    const account = await api.get<Account>(ME, { signal })
    // If the host cannot store the id, it is known only until the window closes.
    void setAccountId(account.id).catch(() => undefined)
    return account
  },
  staleTime: 60_000,
})

/** Like `accountId`, but also works right after a sign-in, when the id has to be read from the server. */
export const findAccountId = async () => accountId() ?? (await queryClient.query(meQuery)).id

export function useMe() {
  const { status } = useAuth()
  return useQuery({ ...meQuery, enabled: status === 'signed-in' })
}

export type Names = Partial<Pick<Account, 'first_name' | 'last_name'>>

/** Saves the user's names. The response replaces the cached account. */
export async function updateMe(names: Names): Promise<void> {
  queryClient.setQueryData(meKey, await api.patch<Account>(ME, names))
}

/** `sent` is false if the new address is the same as the old one. `detail` is a message for the user. */
interface LinkSent {
  sent: boolean
  detail?: string
}

/** Sends an e-mail with a link that confirms the new address. */
export function useRequestEmailChange() {
  return useMutation({
    mutationFn: (email: string) =>
      api.post<LinkSent | null>('/api/auth/email-change/request/', { new_email: email }),
  })
}

/** Succeeds once the account is deleted, even if the response was lost. */
export function useDeleteAccount() {
  return useMutation({ mutationFn: deleteAccount })
}

async function deleteAccount(body: DeletionRequest): Promise<void> {
  try {
    await api.post('/api/auth/delete-account/', body)
  } catch (error) {
    const isRefused = error instanceof ApiError && error.status < 500
    // Without a response, the account may have been deleted nevertheless. Then the session has ended as well.
    const known =
      isRefused ||
      (await api.get(ME).then(
        () => true,
        () => false,
      ))
    if (!getRefreshToken()) return
    throw known ? error : new ApiError(0, { detail: 'The server does not answer. Please try again.' })
  }
}

/** The user's names, or the part of the e-mail address before the "@". */
export function displayName(account: Partial<Account> | null | undefined): string {
  const names = [account?.first_name, account?.last_name].map((name) => name?.trim()).filter(Boolean)
  return names.join(' ') || (account?.email?.split('@')[0] ?? '')
}

/** The letter of an avatar without a pattern. */
export const initialOf = (name: string): string => /^./u.exec(name)?.[0].toUpperCase() ?? '?'
