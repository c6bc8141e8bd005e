import { TooltipHost } from '@/components/ui/layers/TooltipHost'
import { Choosers } from './Choosers'
import { Landscapes } from './Landscapes'
import { Layers } from './Layers'
import { SettingsParts } from './SettingsParts'
import { Sheet } from './Sheet'

/** Shows every control in every state. The first screen has the most important ones side by side. */
export function PartsPage() {
  return (
    <main className="flex h-full flex-col gap-10 overflow-y-auto px-8 py-[30px]">
      <h1 className="sr-only">Controls</h1>
      <Sheet />
      <Layers />
      <Choosers />
      <SettingsParts />
      <Landscapes />
      <TooltipHost />
    </main>
  )
}
