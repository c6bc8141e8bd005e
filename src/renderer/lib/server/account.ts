import { queryOptions, useMutation, useQuery } from '@tanstack/react-query'
import { api, ApiError } from './api'
import { useAuth } from './auth'
import { accountId, getRefreshToken, nameAccount } from './session'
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

/** What an account is deleted with: its password or the phrase, and the answers to why. */
export interface Deletion {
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
    // A host that cannot store it leaves it known for this run.
    void nameAccount(account.id).catch(() => undefined)
    return account
  },
  staleTime: 60_000,
})

/** As `accountId`, which is not known right after a sign-in. */
export const findAccountId = async () => accountId() ?? (await queryClient.query(meQuery)).id

/** The signed-in user's account. */
export function useMe() {
  const { status } = useAuth()
  return useQuery({ ...meQuery, enabled: status === 'signed-in' })
}

export type Names = Partial<Pick<Account, 'first_name' | 'last_name'>>

/** The server's answer replaces the account at once. */
export async function updateMe(names: Names): Promise<void> {
  queryClient.setQueryData(meKey, await api.patch<Account>(ME, names))
}

/** Nothing is sent where the address is the present one. `detail` says what else there is to know. */
interface LinkSent {
  sent: boolean
  detail?: string
}

/** Has a link mailed that confirms the new address. */
export function useRequestEmailChange() {
  return useMutation({
    mutationFn: (email: string) =>
      api.post<LinkSent | null>('/api/auth/email-change/request/', { new_email: email }),
  })
}

/** Succeeds once the account is gone. */
export function useDeleteAccount() {
  return useMutation({ mutationFn: deleteAccount })
}

async function deleteAccount(body: Deletion): Promise<void> {
  try {
    await api.post('/api/auth/delete-account/', body)
  } catch (error) {
    const answered = error instanceof ApiError && error.status < 500
    // The answer may have got lost on its way back. Then the session has ended with the account.
    const known =
      answered ||
      (await api.get(ME).then(
        () => true,
        () => false,
      ))
    if (!getRefreshToken()) return
    throw known ? error : new ApiError(0, { detail: 'The server does not answer. Please try again.' })
  }
}

/** The account's names, or what stands before the "@" of its address. */
export function displayName(account: Partial<Account> | null | undefined): string {
  const names = [account?.first_name, account?.last_name].map((name) => name?.trim()).filter(Boolean)
  return names.join(' ') || (account?.email?.split('@')[0] ?? '')
}

/** What an avatar without a pattern shows. */
export const initialOf = (name: string): string => /^./u.exec(name)?.[0].toUpperCase() ?? '?'
