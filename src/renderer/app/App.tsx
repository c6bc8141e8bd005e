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

/** Decides what covers the window until a signed-in user's workspace can open. */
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
      {/* Its dialogs and its running session go with it. */}
      {status !== 'signed-out' && <Workspace />}
    </AppSettingsProvider>
  )
}
