/*
 * Shows an error inside an alert element that exists even without one, so that screen readers
 * announce a message that appears later.
 */
import { CircleAlert } from 'lucide-react'

export const DeletionError = ({ error }: { error: string | null }) => (
  <div role="alert">
    {error !== null && (
      <p className="flex items-start gap-1.5 pt-2 text-small text-danger-text">
        <CircleAlert className="mt-0.5 size-3.5 shrink-0" />
        {error}
      </p>
    )}
  </div>
)
