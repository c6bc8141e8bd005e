/*
 * Shows a button that reveals or hides the archived habits of a page. It keeps no state: the
 * parent passes `shown` and gets the opposite value back on a click.
 */
import { Archive } from 'lucide-react'
import { IconButton } from '@/components/ui/IconButton'
import { counted } from '@/lib/counted'

interface ArchivedToggleProps {
  /** The number of archived habits. The button is hidden if there are none. */
  count: number
  shown: boolean
  onChange: (shown: boolean) => void
}

export function ArchivedToggle({ count, shown, onChange }: ArchivedToggleProps) {
  // Without archived habits the button would have no effect, so nothing is rendered, even if
  // `shown` is true.
  if (count === 0) return null
  return (
    <IconButton
      label={shown ? 'Hide archived habits' : 'Show archived habits'}
      title={`${counted(count, 'archived habit')} — click to ${shown ? 'hide' : 'show'}. They keep their history and still count in the statistics.`}
      active={shown}
      onClick={() => onChange(!shown)}
    >
      <Archive />
    </IconButton>
  )
}
