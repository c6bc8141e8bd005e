import { useMutation } from '@tanstack/react-query'
import { meKey, updateMe, type Names } from '@/lib/server/account'
import { randomId } from '@/lib/randomId'
import { isRefusal } from '@/workspace/records/sending/errors'
import { resume } from '@/workspace/records/sending/resume'
import { asMutation, type Attempt } from '@/workspace/records/sending/send'

const LIST = JSON.stringify(meKey)

const attempt = (names: Names, id = randomId()): Attempt<void> => ({
  send: () => updateMe(names),
  entry: {
    id,
    list: LIST,
    serialize: () => names,
    summary: () => ({ name: 'Your name', text: Object.values(names).join(' ') }),
  },
})

const { mutate } = asMutation((names: Names) => attempt(names))

/** For each name whose last change got no response, a function that removes this change from the outbox. */
const unanswered = new Map<string, () => void>()

/** Discards a name that could not be sent, since the user has restored the old one. */
export function discardName(field: keyof Names): void {
  unanswered.get(field)?.()
  unanswered.delete(field)
}

function updateNames(names: Names): Promise<void> {
  const [field] = Object.keys(names) as [keyof Names]
  return new Promise((resolve, reject) =>
    mutate(names, {
      onSuccess() {
        discardName(field)
        resolve()
      },
      onError(error, { discard }) {
        discardName(field)
        if (isRefusal(error)) discard()
        else unanswered.set(field, discard)
        reject(error instanceof Error ? error : new Error(String(error)))
      },
    }),
  )
}

/** Sends one of the names. If the window closes before the server has them, they are sent at the next start. */
export const useUpdateNames = () => useMutation({ mutationFn: updateNames })

/** Sends the names that an earlier window could not send. */
export const resumeNames = () => resume(LIST, (names, id) => attempt(names as Names, id))
