/*
 * Draws grey bars for a title and three lines of text, hidden from screen readers.
 */
import { Skeleton } from '@/components/ui/Skeleton'

export function NoteSkeleton() {
  return (
    <div aria-hidden className="flex flex-col gap-3 pt-6">
      <Skeleton className="mb-3 h-8 w-2/3" />
      <Skeleton className="h-4" />
      <Skeleton className="h-4 w-11/12" />
      <Skeleton className="h-4 w-2/3" />
    </div>
  )
}
