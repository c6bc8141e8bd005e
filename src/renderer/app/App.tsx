import { LimitHost } from '@/components/ui/layers/LimitHost'
import { TooltipHost } from '@/components/ui/layers/TooltipHost'
import { useKeptFocus } from '@/components/ui/layers/useKeptFocus'
import { AppSettingsProvider } from '@/lib/settings/AppSettingsProvider'
import { useAuth } from '@/lib/server/auth'
import { useAppStatus } from '@/lib/server/serverStatus'
import { AuthChecking } from './AuthChecking'
import { signedOutScreen } from './signin/signedOutScreen'
import { UnavailableScreen } from './UnavailableScreen'
import { Workspace } from './Workspace'

/** Renders the workspace, and the screens that cover it until the user is signed in. */
export function App() {
  useKeptFocus()
  const { status } = useAuth()
  const serverStatus = useAppStatus()
  return (
    <AppSettingsProvider>
      <TooltipHost />
      <LimitHost />
      {status === 'checking' && <AuthChecking />}
      {status === 'signed-out' && !serverStatus && <signedOutScreen.Page />}
      <UnavailableScreen />
      {/* Unmounted when the user signs out, so that open dialogs and the focus session disappear as well. */}
      {status !== 'signed-out' && <Workspace />}
    </AppSettingsProvider>
  )
}
