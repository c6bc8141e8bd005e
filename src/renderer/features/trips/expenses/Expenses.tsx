import { formatMoney } from '@/lib/money'
import type { TripSectionProps } from '../detail/section'

export function Expenses({ trip, settings }: TripSectionProps) {
  if (trip.expenses.length === 0) return <p className="text-muted-foreground">Nothing spent yet.</p>
  return (
    <ul>
      {trip.expenses.map(({ id, name, amount }) => (
        <li key={id}>{`${name} ${formatMoney(amount, settings.currency)}`}</li>
      ))}
    </ul>
  )
}
