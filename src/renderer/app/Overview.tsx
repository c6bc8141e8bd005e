import { useState } from 'react'
import { Button } from '@/components/ui/button'
import { LogOutConfirm } from '@/components/ui/log-out-confirm'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'

/** The spaces with their pages, and the way out. */
export function Overview() {
  const { spaces } = useSpaces()
  const { openPage } = useTabs()
  const [leaving, setLeaving] = useState(false)
  return (
    <div className="mx-auto flex w-full max-w-160 flex-col gap-6 p-6">
      <h1 className="sr-only">Home</h1>
      {spaces.map((space) => (
        <section key={space.id}>
          <h2 className="font-display text-section">{space.name}</h2>
          <ul className="mt-3 divide-y divide-border overflow-hidden rounded-card border border-border bg-card">
            {space.pages.map((page) => (
              <li key={page.id}>
                <button
                  type="button"
                  className="w-full px-4 py-2.5 text-left focus-ring -outline-offset-2 hover:bg-fill-2"
                  onClick={() => openPage(page.id)}
                >
                  {page.name}
                </button>
              </li>
            ))}
          </ul>
        </section>
      ))}
      <Button variant="secondary" size="sm" className="self-start" onClick={() => setLeaving(true)}>
        Log out
      </Button>
      <LogOutConfirm open={leaving} onOpenChange={setLeaving} />
    </div>
  )
}
