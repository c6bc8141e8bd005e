/*
 * Lets the user switch each block of the statistics on or off and choose the page that it
 * measures. Both controls of a row go through one writer, which merges a partial change into the
 * stored setting of that block. The choice of page is shown only while the block is on and has a
 * page to measure.
 */
import type { PageSectionProps } from '@/components/page/settings/settingsSection'
import { Switch } from '@/components/ui/fields/Switch'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { STAT_BLOCKS, type StatBlockId } from '../kinds'
import { useDashboardSettings, type StatsBlockSetting } from '../settings'
import { candidatePages } from '../sources'
import { PageChoice } from './PageChoice'

export function StatsSection({ page, space }: PageSectionProps) {
  const { settings, update } = useDashboardSettings(page.id)
  const { spaces } = useSpaces()
  // Merges at both levels, so the other blocks and the block's other field survive: { on: true,
  // pageId: 'a' } with { on: false } becomes { on: false, pageId: 'a' }. A block with nothing
  // stored starts from an empty object, as spreading undefined adds nothing.
  const write = (id: StatBlockId, patch: StatsBlockSetting) =>
    update((now) => ({ ...now, stats: { ...now.stats, [id]: { ...now.stats[id], ...patch } } }))

  return (
    <Section description="Which blocks the Statistics view shows, and which page each measures. The period itself is chosen on the view.">
      {STAT_BLOCKS.map(({ id, label, icon: Glyph }) => {
        const stored = settings.stats[id]
        // Blocks are on by default: only a stored false turns one off, not a missing entry or one
        // with just a page.
        const on = stored?.on !== false
        const pages = candidatePages({ spaces, spaceId: space.id }, id)
        const missing = pages.length === 0
        return (
          <Row
            key={id}
            label={
              <span className="flex items-center gap-2.5">
                <Glyph className="size-4 text-soft-foreground" />
                {label}
              </span>
            }
            hint={missing && `No ${label.toLowerCase()} page exists to measure.`}
          >
            {on && !missing && (
              // On a phone, this takes the whole width that the switch beside it leaves.
              <div className="mr-3 w-56 min-w-0 max-md:w-screen">
                <PageChoice
                  aria-label={`Page for ${label}`}
                  pages={pages}
                  value={stored?.pageId}
                  onChange={(pageId) => write(id, { pageId })}
                />
              </div>
            )}
            <Switch
              aria-label={`Show ${label} statistics`}
              disabled={missing}
              checked={on}
              onCheckedChange={(next) => write(id, { on: next })}
            />
          </Row>
        )
      })}
    </Section>
  )
}
