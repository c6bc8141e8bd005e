import { useMutation } from '@tanstack/react-query'
import { meKey, updateMe, type Names } from '@/lib/server/account'
import { randomId } from '@/lib/randomId'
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

const { mutateAsync: mutationFn } = asMutation((names: Names) => attempt(names))

/** Sends only the given names. If the window closes first, they are sent at the next start. */
export const useUpdateNames = () => useMutation({ mutationFn })

/** Sends the names that an earlier window could not send. */
export const resumeNames = () => resume(LIST, (names, id) => attempt(names as Names, id))
