/*
 * Edits the user's avatar and name, which are stored in different places: the avatar goes to the
 * app settings at once, the names go to the account when a field loses focus. Each name field
 * keeps its own draft, and `commit` decides whether that draft is sent, discarded or left alone.
 */
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { isTooLong, LIMITS } from '../../../../shared/limits.ts'
import { Input } from '@/components/ui/fields/Input'
import { saveOnBlur } from '@/components/ui/fields/saveOnBlur'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { AvatarChooser, UserAvatar } from '@/components/ui/UserAvatar'
import { displayName, initialOf, useMe, type Account } from '@/lib/server/account'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { discardName, useUpdateNames } from '../accountNames'

export function ProfileSection() {
  const { settings, update } = useAppSettings()
  const { data: me } = useMe()
  const initial = initialOf(displayName(me))
  // The name fields wait for the account because they copy its names into their state only on
  // mount. The account id in each key forces a new mount for another account, so no draft carries
  // over.
  return (
    <Section
      title="You"
      description="Your name is saved to your account. The avatar is saved on this device."
    >
      <Row label="Avatar">
        <div className="flex flex-wrap items-center gap-5 py-2">
          <UserAvatar
            avatar={settings.avatar}
            initial={initial}
            className="size-16"
            textClassName="font-display text-[26px]"
          />
          <AvatarChooser
            value={settings.avatar}
            initial={initial}
            onChange={(avatar) => update({ avatar })}
          />
        </div>
      </Row>
      {me && <NameField key={`first${me.id}`} me={me} field="first_name" label="First name" />}
      {me && <NameField key={`last${me.id}`} me={me} field="last_name" label="Last name" />}
    </Section>
  )
}

interface NameFieldProps {
  me: Account
  field: 'first_name' | 'last_name'
  label: string
}

function NameField({ me, field, label }: NameFieldProps) {
  const { mutate, isError } = useUpdateNames()
  // A missing name becomes an empty string, here and in `commit`, so an untouched empty field does
  // not count as a change.
  const [text, setText] = useState(me[field] ?? '')
  const box = useRef<HTMLInputElement>(null)

  // With "Ana" stored, " Ana " is trimmed to the same name and nothing is sent. A cleared field
  // sends an empty name. A name over the limit is neither sent nor discarded.
  const commit = () => {
    const name = text.trim()
    if (name === (me[field] ?? '')) discardName(field)
    else if (!isTooLong(name, LIMITS.person)) mutate({ [field]: name })
  }
  // If the dialog closes while the user is typing, the field unmounts without a blur event, so its text is saved here.
  const saveBeforeUnmount = useEffectEvent(commit)
  // A layout effect, since its cleanup runs before React removes the input from the page. In an
  // ordinary effect the input would already have lost the focus, and the check below would fail.
  // The effect event lets this cleanup, created once, still see the latest text.
  useLayoutEffect(() => {
    const input = box.current
    return () => {
      if (input && document.activeElement === input) saveBeforeUnmount()
    }
  }, [])

  return (
    <Row label={label} hint={isError && 'That did not save. Try again.'}>
      <Input
        ref={box}
        aria-label={label}
        data-limit={LIMITS.person}
        placeholder={me.email.split('@')[0]}
        value={text}
        onChange={(event) => setText(event.target.value)}
        {...saveOnBlur(commit)}
        className="h-8 w-64 rounded-control text-small"
      />
    </Row>
  )
}
