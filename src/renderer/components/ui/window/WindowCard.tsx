import type { ReactNode } from 'react'
import { gradientById } from '@/workspace/banners'
import { Horizon } from '@/components/ui/scenery/Horizon'
import { WindowButtons } from './WindowButtons'

/** A card in front of a landscape that fills the window. The strip at the top moves the window and has its buttons. */
export function WindowCard({ children }: { children: ReactNode }) {
  return (
    <main className="fixed inset-0 z-gate flex flex-col overflow-auto">
      <Horizon size="window" gradient={gradientById('ember').css} sun={{ left: 81, top: 76 }} />
      <div className="sticky top-0 z-10 flex h-11 shrink-0 justify-end text-white [--app-region:drag]">
        <WindowButtons />
      </div>
      <div className="relative m-auto w-98 max-w-[calc(100%-32px)] rounded-sheet bg-card px-9 pt-9 pb-7.5 text-center shadow-dialog">
        {children}
      </div>
      <div className="h-11 shrink-0" />
    </main>
  )
}
