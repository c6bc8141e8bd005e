/*
 * Fills the page's columns with grey blocks while loading, each as high as a card with all its
 * lines.
 */
import { Skeleton } from '@/components/ui/Skeleton'
import { TripsColumns } from './TripsColumns'

export function TripsSkeleton() {
  return (
    <div aria-hidden>
      <TripsColumns
        list={[0, 1, 2, 3].map((index) => (
          <Skeleton key={index} className="mb-2.5 h-[113px] rounded-card" />
        ))}
        detail={<Skeleton className="h-[36rem] rounded-card" />}
      />
    </div>
  )
}
