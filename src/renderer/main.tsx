import './app/readSession'
import './styles/main.css'
import { QueryClientProvider } from '@tanstack/react-query'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { HashRouter } from 'react-router'
import { App } from './app/App'
import { fetchFirstFrame } from './app/openPage'
import { watchOtherWindows } from './app/watchOtherWindows'
import { WindowFailed } from './app/WindowFailed'
import { ErrorBoundary } from './lib/ErrorBoundary'
import { AuthProvider } from './lib/server/auth'
import { closeOnBack } from './lib/input/closeOnBack'
import { dropHeldKeys } from './lib/input/heldKeys'
import { keepTypingInSight } from './lib/input/keepTypingInSight'
import { keepUndoInField } from './lib/input/keepUndoInField'
import { dropSecondClicks } from './lib/input/secondClick'
import { normaliseDecimals } from './lib/input/normaliseDecimals'
import { saveOnClose } from './lib/saveOnClose'
import { queryClient, watchClock } from './lib/queryClient'
import { ThemeProvider } from './lib/settings/theme'
import { FocusModeProvider } from './workspace/focusMode'

const root = document.getElementById('root')
if (!root) throw new Error('The page has no element "root"')

// Development only. A module in an import cycle cannot be replaced while it runs: the React contexts of the cycle would
// exist twice, and the window would go blank.
import.meta.hot?.on('vite:beforeUpdate', ({ updates }) => {
  if (updates.some(({ isWithinCircularImport }) => isWithinCircularImport)) location.reload()
})

saveOnClose()
closeOnBack()
keepTypingInSight()
keepUndoInField()
dropSecondClicks()
dropHeldKeys()
normaliseDecimals()
watchClock()
watchOtherWindows()
void fetchFirstFrame()
// Loads the fonts early. Otherwise the browser would only request them for the first text, which would then change its
// font.
const faces = ['Inter Variable', 'Hanken Grotesk Variable']
void Promise.allSettled(faces.map((face) => document.fonts.load(`1em "${face}"`)))
createRoot(root).render(
  <StrictMode>
    <ErrorBoundary fallback={() => <WindowFailed />}>
      <ThemeProvider>
        <FocusModeProvider>
          <QueryClientProvider client={queryClient}>
            <AuthProvider>
              {/* With transitions, the old page would stay for a moment and receive keys for the new one. */}
              <HashRouter useTransitions={false}>
                <App />
              </HashRouter>
            </AuthProvider>
          </QueryClientProvider>
        </FocusModeProvider>
      </ThemeProvider>
    </ErrorBoundary>
  </StrictMode>,
)
