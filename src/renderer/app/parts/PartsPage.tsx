import { TooltipHost } from '@/components/ui/layers/TooltipHost'
import { Choosers } from './Choosers'
import { Landscapes } from './Landscapes'
import { Layers } from './Layers'
import { SettingsParts } from './SettingsParts'
import { Sheet } from './Sheet'

/** Every control in every state. The first screen holds the essentials of the look side by side. */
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
