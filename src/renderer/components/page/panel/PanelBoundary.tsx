import type { ComponentProps, ReactNode } from 'react'
import { ErrorBoundary } from '@/lib/ErrorBoundary'
import { LoadFailed } from '../states'
import { PanelFrame } from './PanelFrame'

interface PanelBoundaryProps extends Omit<ComponentProps<typeof PanelFrame>, 'onDelete'> {
  id: string
  onDelete: (id: string) => void
}

/**
 * Keeps the page usable when the panel of a row cannot be shown. The row can then still be deleted. Typed text stays in
 * the drafts of the tab.
 */
export const PanelBoundary = ({ id, children, onDelete, ...props }: PanelBoundaryProps): ReactNode => (
  <ErrorBoundary
    fallback={(retry) => (
      <PanelFrame {...props} onDelete={() => onDelete(id)}>
        <LoadFailed onRetry={retry}>
          {`The details of this ${props.records.noun} can’t be shown. They are still stored.`}
        </LoadFailed>
      </PanelFrame>
    )}
  >
    {children}
  </ErrorBoundary>
)
