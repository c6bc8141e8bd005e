import { Minus, Plus } from 'lucide-react'
import { IconButton } from '@/components/ui/IconButton'
import { LiveInput } from '@/components/ui/fields/LiveInput'

interface StepperProps {
  value: number
  max: number
  'aria-label': string
  /** Applied to every change of the text. It may allow more than `max`, which only limits the buttons. */
  sanitise: (text: string) => string
  /** All calls with the same `undoGroup` object belong to one visit to the field, and are undone together. */
  onChange: (value: number, undoGroup?: object) => void
}

/** A field for a positive whole number, with buttons to change it by one. */
export function Stepper({ value, max, sanitise, onChange, ...props }: StepperProps) {
  return (
    <div className="flex items-center gap-1">
      <IconButton label="Less" disabled={value <= 1} onClick={() => onChange(Math.max(1, value - 1))}>
        <Minus />
      </IconButton>
      <LiveInput
        {...props}
        inputMode="numeric"
        value={String(value)}
        sanitise={sanitise}
        onWrite={(text, undoGroup) => onChange(Number(text) || 1, undoGroup)}
        className="h-8 w-11 rounded-control border border-border-strong bg-card text-center tabular-nums focus-ring-field"
      />
      <IconButton label="More" disabled={value >= max} onClick={() => onChange(Math.min(max, value + 1))}>
        <Plus />
      </IconButton>
    </div>
  )
}
