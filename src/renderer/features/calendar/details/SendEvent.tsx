import { Send } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import { ActionsMenu } from '@/components/ui/layers/menu'
import { useSendToItems } from '@/features/links/sendTo'
import { notesOf, titleOf, type CalendarEvent } from '../model'

/** Sends the text of an event to a page of another type. */
export function SendEvent({ event }: { event: CalendarEvent }) {
  const items = useSendToItems(() => `${titleOf(event)}\n${notesOf(event)}`)
  return (
    <ActionsMenu
      items={items.map((item) => {
        const [only, ...others] = item.items ?? []
        // A single page needs no submenu.
        return only && others.length === 0
          ? { ...only, id: item.id, label: item.label, icon: item.icon }
          : item
      })}
    >
      <Button variant="secondary" size="sm">
        <Send />
        Add to another page
      </Button>
    </ActionsMenu>
  )
}
