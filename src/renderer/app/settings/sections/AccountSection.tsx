import { LogOut } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { LogOutConfirm } from '@/components/ui/layers/LogOutConfirm'
import { Pill } from '@/components/ui/Pill'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { useMe } from '@/lib/server/account'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { useAuth } from '@/lib/server/auth'
import { useSettingsDialog } from '@/workspace/settingsDialogs'
import { version } from '../../../../../package.json'

export function AccountSection() {
  const { settings } = useAppSettings()
  const signedIn = useAuth().status === 'signed-in'
  const { data: me } = useMe()
  const { close } = useSettingsDialog()
  const [leaving, setLeaving] = useState(false)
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
        {signedIn && me && (
          <Row label="Email">
            <span className="text-small text-muted-foreground">{me.email}</span>
          </Row>
        )}
        <Row label={signedIn ? 'Log out' : 'Sign in'}>
          <Button variant="secondary" size="sm" disabled={!signedIn} onClick={() => setLeaving(true)}>
            <LogOut />
            Log out
          </Button>
        </Row>
      </Section>
      <Section>
        <div className="flex items-baseline gap-2">
          <span className="font-display text-dialog">Nuvra</span>
          <span className="text-label text-muted-foreground">by Vornatek</span>
          <span className="ml-auto text-small text-muted-foreground tabular-nums">{version}</span>
        </div>
      </Section>
      <LogOutConfirm open={leaving} onOpenChange={setLeaving} onDone={close} />
    </>
  )
}
