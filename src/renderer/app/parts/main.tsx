import '@/styles/main.css'
import { createRoot } from 'react-dom/client'
import { loadSetIcons } from '@/components/ui/icons/PageIcon'
import { dropSecondClicks } from '@/lib/input/secondClick'
import { AppSettingsProvider } from '@/lib/settings/AppSettingsProvider'
import { ThemeProvider } from '@/lib/settings/theme'
import { PartsPage } from './PartsPage'

const root = document.getElementById('root')
if (!root) throw new Error('The page has no element "root"')

dropSecondClicks()
// Not awaited: the icons may come in a file that itself waits for this one to end.
void loadSetIcons().then(() =>
  createRoot(root).render(
    <ThemeProvider>
      <AppSettingsProvider>
        <PartsPage />
      </AppSettingsProvider>
    </ThemeProvider>,
  ),
)
