/*
 * Shows the plan, the email address and the logout, and carries out the deletion of the account.
 * The dialogs that lead up to the deletion belong to `DeleteAccountSection`, which calls `remove`
 * with the finished request. That function spans the server, the session and this device's
 * storage, and its order of steps matters.
 */
import { LogOut } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { LogOutConfirm } from '@/components/ui/layers/LogOutConfirm'
import { Pill } from '@/components/ui/Pill'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { useDeleteAccount, useMe, type DeletionRequest } from '@/lib/server/account'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { useAuth } from '@/lib/server/auth'
import { accountId } from '@/lib/server/session'
import { useSettingsDialog } from '@/workspace/settingsDialogs'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { DeleteAccountSection } from '../deletion/DeleteAccountSection'
import { findTraces } from '../deletion/traces'
import { EmailRow } from './EmailRow'
import { version } from '../../../../../package.json'

export function AccountSection() {
  const { settings } = useAppSettings()
  const { status, signOut } = useAuth()
  const signedIn = status === 'signed-in'
  // Undefined until the account has loaded. Until then `hasPassword` falls back to true, so the
  // password is asked for rather than left out.
  const { data: me } = useMe()
  const { close } = useSettingsDialog()
  const { mutateAsync: deleteAccount } = useDeleteAccount()
  // The pages of all spaces, not just the current one, since each can have left data on this
  // device.
  const pages = useSpaces().spaces.flatMap((space) => space.pages)
  const [loggingOut, setLoggingOut] = useState(false)

  // If the server refuses, `deleteAccount` throws: the settings stay open, the user stays signed
  // in and nothing is removed from this device. The error passes on to the caller.
  const remove = async (body: DeletionRequest) => {
    // Comes first because it reads the account's rows from the server, which needs both the
    // account and the session.
    const traces = await findTraces(accountId() ?? '', pages)
    await deleteAccount(body)
    close()
    // The account has been deleted, even if something fails from here on.
    await signOut().catch(console.error)
    // Runs after signing out, so that whatever is stored while the session ends is removed as
    // well. A failed logout is only logged above, because otherwise it would skip this step.
    traces.remove()
  }
  return (
    <>
      <Section
        title="Account"
        description={
          signedIn
            ? 'Signed in to Vornatek.'
            : 'Signed out. Everything you have made lives on this machine only, and nothing leaves it.'
        }
      >
        <Row label="Plan">
          <Pill color="grey">{settings.plan}</Pill>
        </Row>
        {signedIn && <EmailRow />}
        <Row label={signedIn ? 'Log out' : 'Sign in'}>
          <Button variant="secondary" size="sm" disabled={!signedIn} onClick={() => setLoggingOut(true)}>
            <LogOut />
            Log out
          </Button>
        </Row>
      </Section>
      <DeleteAccountSection signedIn={signedIn} hasPassword={me?.has_password ?? true} onDelete={remove} />
      <Section>
        <div className="flex items-baseline gap-2">
          <span className="font-display text-dialog">Nuvra</span>
          <span className="text-label text-muted-foreground">by Vornatek</span>
          <span className="ml-auto text-small text-muted-foreground tabular-nums">{version}</span>
        </div>
      </Section>
      <LogOutConfirm open={loggingOut} onOpenChange={setLoggingOut} onDone={close} />
    </>
  )
}
