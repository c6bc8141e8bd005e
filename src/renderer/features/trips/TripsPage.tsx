import { Plane } from 'lucide-react'
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { FirstRows } from '@/components/page/states'
import { useRowsPage } from '@/components/page/useRowsPage'
import { Button } from '@/components/ui/Button'
import { useCanConfigurePage } from '@/workspace/focusMode'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import type { PageProps } from '@/workspace/types'
import { trips } from './data'
import { TripDetail } from './detail/TripDetail'
import { forgetTrip } from './forgetTrip'
import { emptyTrip, sortTrips, type Trip } from './model'
import { useTripsSettings } from './settings'

export function TripsPage({ page, space }: PageProps) {
  const { settings } = useTripsSettings(page.id)
  const { openPageSettings } = usePageSettingsDialog()
  const canConfigure = useCanConfigurePage()
  const rows = useRowsPage<Trip>({ page, records: trips, titleOf: ({ title }) => title })
  const { ids, locked, panelRow: open } = rows
  const add = () => rows.add(emptyTrip(), { panel: true, own: true })

  return (
    <RowsPageFrame rows={rows} space={space}>
      <RowsBody
        rows={rows}
        skeleton={null}
        empty={
          <FirstRows
            icon={Plane}
            title="No trips yet"
            description="Plan the next one day by day, keep what you spend, and remember the places you went."
            locked={locked}
            addLabel="New trip"
            onAdd={add}
            onFill={rows.fill}
          />
        }
      >
        <div className="grid gap-6 lg:grid-cols-[20rem_1fr]">
          <div className="grid content-start gap-3">
            <Button disabled={locked} onClick={add}>
              New trip
            </Button>
            {sortTrips(rows.all).map((trip) => (
              <button key={ids.key(trip.id)} type="button" onClick={() => rows.openPanel(trip.id)}>
                {trip.title || 'Untitled trip'}
              </button>
            ))}
          </div>
          {open && (
            <TripDetail
              key={ids.key(open.id)}
              trip={open}
              pageId={page.id}
              settings={settings}
              locked={locked}
              onPatch={(fields, label, after) => rows.patch(open.id, fields, label, { onStored: after })}
              onDelete={() =>
                rows.remove(open.id, {
                  ask: settings.confirmDelete,
                  onDeleted: (trip) => forgetTrip(page.id, trip),
                })
              }
              onError={rows.toast}
              onOpenSettings={canConfigure ? (section) => void openPageSettings(page.id, section) : undefined}
            />
          )}
        </div>
      </RowsBody>
    </RowsPageFrame>
  )
}
