import { TriangleAlert } from 'lucide-react'
import { PageMessage } from '@/components/page/PageMessage'
import { Button } from '@/components/ui/Button'
import { WindowButtons } from '@/components/ui/window/WindowButtons'
import { ErrorBoundary } from '@/lib/ErrorBoundary'

/**
 * Replaces the whole application after an error. Nothing in here may need a context, a query or code that loads later.
 */
export const WindowFailed = () => (
  <main role="alert" className="fixed inset-0 flex flex-col overflow-auto bg-background text-foreground">
    <div className="flex h-11 shrink-0 justify-end text-muted-foreground [--app-region:drag]">
      <ErrorBoundary fallback={() => null}>
        <WindowButtons />
      </ErrorBoundary>
    </div>
    <PageMessage
      icon={TriangleAlert}
      title="Nuvra can’t be shown"
      text="An error got in the way. Everything that was saved is still there."
    >
      <Button onClick={() => location.reload()}>Reload</Button>
    </PageMessage>
    <div className="h-11 shrink-0" />
  </main>
)
