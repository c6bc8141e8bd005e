import { TooltipHost } from '@/components/ui/tooltip-host'
import { Sheet } from './Sheet'

/** Every control in every state. */
export function PartsPage() {
  return (
    <main className="h-full overflow-y-auto px-8 py-[30px]">
      <h1 className="sr-only">Controls</h1>
      <Sheet />
      <TooltipHost />
    </main>
  )
}
