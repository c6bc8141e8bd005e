import { Button } from '@/components/ui/Button'

interface DashedBoxProps {
  text: string
  action: string
  onAction: () => void
}

/** In place of a view that has nothing to show until the settings say otherwise. */
export const DashedBox = ({ text, action, onAction }: DashedBoxProps) => (
  <div className="flex flex-col items-center gap-4 rounded-card border border-dashed border-border-strong px-6 py-10 text-center">
    <p className="text-muted-foreground">{text}</p>
    <Button variant="secondary" size="sm" onClick={onAction}>
      {action}
    </Button>
  </div>
)
