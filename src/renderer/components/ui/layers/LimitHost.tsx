import { useEffect, useState, type ComponentProps } from 'react'
import { isTooLong } from '../../../../shared/limits.ts'
import { Bubble } from './Bubble'

type Field = HTMLInputElement | HTMLTextAreaElement
type Message = Omit<ComponentProps<typeof Bubble>, 'role'>

const count = (characters: number) => characters.toLocaleString('en-US')

function messageFor(field: Field): Message | null {
  const limit = Number(field.dataset['limit'])
  if (!field.isConnected || !isTooLong(field.value, limit)) return null
  const text = `Too long to be saved: ${count(field.value.length)} of at most ${count(limit)} characters.`
  return { text, rect: field.getBoundingClientRect() }
}

const isSame = (a: Message | null, b: Message | null) =>
  a?.text === b?.text && a?.rect.x === b?.rect.x && a?.rect.bottom === b?.rect.bottom

/**
 * Shows a message beside a field while its text is longer than the server accepts. Fields name their limit as
 * `data-limit`, and do not save a longer text.
 */
export function LimitHost() {
  const [message, setMessage] = useState<Message | null>(null)
  useEffect(() => {
    let watched: Field | null = null
    let frame = 0
    const watch = () => {
      const next = watched && messageFor(watched)
      if (next) {
        watched?.setAttribute('aria-invalid', 'true')
        // Checked in every frame, since the field may move, be changed by code or be removed.
        frame = requestAnimationFrame(watch)
      } else {
        watched?.removeAttribute('aria-invalid')
        watched = null
      }
      setMessage((now) => (isSame(now, next) ? now : next))
    }
    const check = ({ target }: Event) => {
      if (!(target instanceof HTMLElement) || !target.matches('[data-limit]')) return
      const field = target as Field
      if (field === watched || !messageFor(field)) return
      cancelAnimationFrame(frame)
      watched = field
      watch()
    }
    const listening = new AbortController()
    for (const type of ['input', 'focusin'])
      document.addEventListener(type, check, { signal: listening.signal, capture: true })
    return () => {
      listening.abort()
      cancelAnimationFrame(frame)
    }
  }, [])
  return message && <Bubble {...message} role="alert" />
}
