import { Button } from '@/components/ui/Button'

interface EmptyViewProps {
  text: string
  action: string
  onAction: () => void
}

/** Replaces a view for which nothing is selected in the settings. */
export const EmptyView = ({ text, action, onAction }: EmptyViewProps) => (
  <div className="flex flex-col items-center gap-4 rounded-card border border-dashed border-border-strong px-6 py-10 text-center">
    <p className="text-muted-foreground">{text}</p>
    <Button variant="secondary" size="sm" onClick={onAction}>
      {action}
    </Button>
  </div>
)
