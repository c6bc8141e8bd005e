import './app/readSession'
import './styles/main.css'
import { QueryClientProvider } from '@tanstack/react-query'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { HashRouter } from 'react-router'
import { App } from './app/App'
import { fetchFirstFrame } from './app/openPage'
import { AuthProvider } from './lib/server/auth'
import { closeOnBack } from './lib/input/closeOnBack'
import { keepTypingInSight } from './lib/input/keepTypingInSight'
import { keepUndoInField } from './lib/input/keepUndoInField'
import { dropSecondClicks } from './lib/input/secondClick'
import { takeDecimals } from './lib/input/takeDecimals'
import { saveBeforeLeaving } from './lib/leaving'
import { queryClient } from './lib/queryClient'
import { ThemeProvider } from './lib/settings/theme'
import { FocusModeProvider } from './workspace/focusMode'

const root = document.getElementById('root')
if (!root) throw new Error('The page has no element "root"')

// In development. A module that its own imports lead back to cannot be replaced in place: there would be two of each
// context on its way, and the page would go blank.
import.meta.hot?.on('vite:beforeUpdate', ({ updates }) => {
  if (updates.some(({ isWithinCircularImport }) => isWithinCircularImport)) location.reload()
})

saveBeforeLeaving()
closeOnBack()
keepTypingInSight()
keepUndoInField()
dropSecondClicks()
takeDecimals()
void fetchFirstFrame()
// Asked for by the first text only, they would come after it, and all of it would change its look.
const faces = ['Inter Variable', 'Hanken Grotesk Variable']
void Promise.allSettled(faces.map((face) => document.fonts.load(`1em "${face}"`)))
createRoot(root).render(
  <StrictMode>
    <ThemeProvider>
      <FocusModeProvider>
        <QueryClientProvider client={queryClient}>
          <AuthProvider>
            {/* Or the page that is left would stay for a moment, and take the keys that are meant for the next one. */}
            <HashRouter useTransitions={false}>
              <App />
            </HashRouter>
          </AuthProvider>
        </QueryClientProvider>
      </FocusModeProvider>
    </ThemeProvider>
  </StrictMode>,
)
