/*
 * Lets the user turn focus mode on, choose which kinds of action it removes, and name pages that
 * are exempt from it. The three parts hold no state of their own: each reads the shared state from
 * `useFocusMode` and writes every change straight back through its setters, so there is no save
 * step.
 */
import { Button } from '@/components/ui/Button'
import { Switch } from '@/components/ui/fields/Switch'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { Row, Section, SwitchRow } from '@/components/ui/settings/settingsForm'
import { DEFAULT_FOCUS_SCOPES, FOCUS_SCOPES, useFocusMode } from '@/workspace/focusMode'
import { pageType } from '@/workspace/pageTypes'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'

/**
 * The scopes and exceptions stay visible and editable while the mode is off, so they can be
 * prepared before it is turned on.
 */
export function FocusSection() {
  const { focusMode, setFocusMode } = useFocusMode()
  return (
    <>
      <Section
        title="Focus mode"
        description="Removes the ways to redecorate the app so the only things left are the ones that advance work. This is the mode, not the Focus page."
      >
        <SwitchRow label="Focus mode" checked={focusMode} onChange={setFocusMode} />
      </Section>
      <Scopes />
      <Exceptions />
    </>
  )
}

/**
 * The rows come from `FOCUS_SCOPES`, so a new entry there gets its switch here. The number five in
 * the texts is fixed, however, and has to be changed by hand.
 */
function Scopes() {
  const { scopes, setScope } = useFocusMode()
  // The scopes that differ from their default. With one scope switched off and all defaults on,
  // this holds that one entry and the restore button appears. The button sets entries to true, not
  // to their default, so it relies on every default being on.
  const changed = FOCUS_SCOPES.filter(({ id }) => scopes[id] !== DEFAULT_FOCUS_SCOPES[id])
  return (
    <Section
      title="What it takes away"
      description="Each one is a class of action the mode removes while it is on. All five start on, which is the strictest setting."
    >
      {FOCUS_SCOPES.map(({ id, label, description }) => (
        <SwitchRow
          key={id}
          label={label}
          hint={description}
          checked={scopes[id] === true}
          onChange={(on) => setScope(id, on)}
        />
      ))}
      {changed.length > 0 && (
        <Button
          variant="secondary"
          size="sm"
          className="mt-3 self-start"
          onClick={() => changed.forEach(({ id }) => setScope(id, true))}
        >
          Restore all five
        </Button>
      )}
    </Section>
  )
}

/**
 * Exceptions are stored as page ids, so two pages with the same name have separate switches, and
 * the space name under each tells them apart.
 */
function Exceptions() {
  const { exceptions, setException } = useFocusMode()
  const { spaces } = useSpaces()
  // One flat list in the order of the spaces, then of the pages in each. Every page is paired with
  // its space because the row needs both names. Spaces without pages add nothing, so the list is
  // empty only if no space has a page.
  const pages = spaces.flatMap((space) => space.pages.map((page) => ({ page, space })))
  return (
    <Section
      title="Pages it leaves alone"
      description="While one of these is open, focus mode stands down completely — the page and the chrome around it. The titlebar badge stays up, so the mode is still visibly on."
    >
      {pages.length === 0 && (
        <p className="pt-2 text-small text-muted-foreground">
          No pages yet. Any page you make can be named here.
        </p>
      )}
      {pages.map(({ page, space }) => (
        <Row
          key={page.id}
          label={
            <div className="flex items-center gap-3">
              <PageIcon
                page={page}
                typeIcon={pageType(page.typeId)?.icon}
                className="size-4.5 shrink-0 text-muted-foreground"
              />
              <div className="min-w-0">
                <p className="truncate">{page.name}</p>
                <p className="truncate text-label text-muted-foreground">{space.name}</p>
              </div>
            </div>
          }
        >
          <Switch
            aria-label={`Exempt ${page.name} from focus mode`}
            checked={exceptions.includes(page.id)}
            onCheckedChange={(on) => setException(page.id, on)}
          />
        </Row>
      ))}
    </Section>
  )
}
