/*
 * Shows the current period and lets the user step to a neighbour, jump to a day, return to today
 * or switch the kind of period. The parent owns the period and its anchor day: the controls only
 * report new values, and the label follows from the props on the next render. The one state kept
 * here is whether the calendar is open.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { Calendar } from '@/components/ui/fields/Calendar'
import { IconButton } from '@/components/ui/IconButton'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { Choice } from '@/components/ui/settings/settingsForm'
import { inSpan, periodLabel, periodRange, PERIODS, stepAnchor, type Period } from '@/lib/periods'
import { useToday } from '@/lib/useToday'

interface PeriodControlProps {
  period: Period
  /** Any day of the period. */
  anchor: string
  onPeriod: (period: Period) => void
  onAnchor: (day: string) => void
  /** Shown at the end of the row. */
  actions?: ReactNode
}

export function PeriodControl({ period, anchor, onPeriod, onAnchor, actions }: PeriodControlProps) {
  // Also decides about the Today button, which is there only while today lies outside the period.
  const today = useToday()
  const [jumping, setJumping] = useState(false)
  // All time has no neighbours and no day to jump to, so its label is a plain heading instead of a
  // popover trigger.
  const isAll = period === 'all'
  const label = periodLabel(period, anchor)
  // If the new period includes today, today is selected, so that the page follows the current date again.
  const stepPeriod = (delta: number) => {
    // Example for months: if today is 20 April and the anchor is in March, one step forward lands
    // in April, so the reported anchor is 20 April, whichever day `stepAnchor` gives.
    const next = stepAnchor(period, anchor, delta)
    onAnchor(inSpan(today, periodRange(period, next)) ? today : next)
  }
  // Builds both arrow buttons. The sign of `delta` picks the icon as well as the direction. For
  // all time they stay in place but are disabled, so the row keeps its layout.
  const step = (name: string, delta: number) => (
    <IconButton
      label={name}
      title={isAll ? 'All time has no next or previous' : name}
      disabled={isAll}
      onClick={() => stepPeriod(delta)}
    >
      {delta < 0 ? <ChevronLeft /> : <ChevronRight />}
    </IconButton>
  )

  return (
    <div className="flex flex-wrap items-center gap-x-1.5 gap-y-2">
      {step('Previous', -1)}
      {step('Next', 1)}
      {isAll ? (
        <h2 className="px-2 font-display text-section">{label}</h2>
      ) : (
        <Popover open={jumping} onOpenChange={setJumping}>
          <h2 className="font-display text-section">
            <PopoverTrigger
              title={`Jump to another ${period === 'day' ? 'day' : 'month'}`}
              className="h-8 rounded-control px-2 focus-ring transition-colors hover:bg-fill-2 data-[state=open]:bg-fill-3"
            >
              {label}
            </PopoverTrigger>
          </h2>
          <PopoverContent align="start" className="w-auto p-3">
            <Calendar
              value={anchor}
              onSelect={(day) => {
                // Reports the day exactly as picked. Unlike a step, it is not replaced by today if
                // both are in the same period.
                onAnchor(day)
                // The popover is controlled, so picking a day has to close it here.
                setJumping(false)
              }}
            />
          </PopoverContent>
        </Popover>
      )}
      {!inSpan(today, periodRange(period, anchor)) && (
        <Button variant="secondary" size="sm" className="h-7 rounded-pill" onClick={() => onAnchor(today)}>
          Today
        </Button>
      )}
      <div className="ml-auto flex items-center gap-1.5">
        <Choice aria-label="Period" options={PERIODS} value={period} onChange={onPeriod} />
        {actions}
      </div>
    </div>
  )
}
