import '@/styles/main.css'
import { createRoot } from 'react-dom/client'
import { loadSetIcons } from '@/components/ui/icons/PageIcon'
import { dropHeldKeys } from '@/lib/input/heldKeys'
import { dropSecondClicks } from '@/lib/input/secondClick'
import { AppSettingsProvider } from '@/lib/settings/AppSettingsProvider'
import { ThemeProvider } from '@/lib/settings/theme'
import { PartsPage } from './PartsPage'

const root = document.getElementById('root')
if (!root) throw new Error('The page has no element "root"')

dropSecondClicks()
dropHeldKeys()
// Without a top-level `await`: the file with the icons may itself import this one, and both would wait forever.
void loadSetIcons().then(() =>
  createRoot(root).render(
    <ThemeProvider>
      <AppSettingsProvider>
        <PartsPage />
      </AppSettingsProvider>
    </ThemeProvider>,
  ),
)
