/*
 * Connects the stored trips with the list, the details and the summary. `useRowsPage` holds the
 * rows and the open trip, and changes from the list or the details go back through its methods.
 * The search text lives here because adding a trip has to clear it. The width decides the layout:
 * with one column an open trip replaces the list and gets a way back, with two columns both stay
 * visible.
 */
import { ArrowLeft, Plane } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { FirstRows, LoadFailed } from '@/components/page/states'
import { usePageKeys } from '@/components/page/usePageKeys'
import { useRowsPage } from '@/components/page/useRowsPage'
import { Button } from '@/components/ui/Button'
import { ErrorBoundary } from '@/lib/ErrorBoundary'
import { useBackHandler } from '@/lib/input/closeOnBack'
import { useToday } from '@/lib/useToday'
import { useCanConfigurePage } from '@/workspace/focusMode'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useTabState } from '@/workspace/tabState'
import type { PageProps } from '@/workspace/types'
import { trips } from './data'
import { TripDetail } from './detail/TripDetail'
import { onBudgetSyncFailed } from './expenses/budgetSync'
import { tripsFromJson, tripsToJson } from './json'
import { emptyTrip, matchesQuery, sortTrips, titleOf, type Trip } from './model'
import { useTripsSettings } from './settings'
import { Summary, totalsOf } from './Summary'
import { TripList } from './TripList'
import { TripsColumns, useTwoColumns } from './TripsColumns'
import { TripsSkeleton } from './TripsSkeleton'

export function TripsPage({ page, space }: PageProps) {
  const { settings } = useTripsSettings(page.id)
  const { currency, confirmDelete } = settings
  const { openPageSettings } = usePageSettingsDialog()
  const canConfigure = useCanConfigurePage()
  const isWide = useTwoColumns()
  const today = useToday()
  // Kept as state of the tab under a key with the page id, so two trips pages do not share a
  // search.
  const [query, setQuery] = useTabState(`trips:${page.id}:query`, '')

  const rows = useRowsPage<Trip>({
    page,
    records: trips,
    titleOf: ({ title }) => title,
    file: { format: 'JSON', write: tripsToJson, read: tripsFromJson },
    clearDescription: 'You can undo it.',
  })
  // `openTrip` comes from all rows and not from the filtered ones, so a search that hides its card
  // leaves the details open.
  const { ids, locked, all, panelRow: openTrip } = rows
  // The effect subscribes once, on mount, while `rows.warn` may change with each render.
  // `useEffectEvent` lets that one subscription call the latest version. The effect returns the
  // result of `onBudgetSyncFailed`, which React runs as the cleanup.
  const warn = useEffectEvent(rows.warn)
  useEffect(() => onBudgetSyncFailed((message) => warn(message)), [])

  // Opens the new trip at once. The search is cleared when the addition is applied, since an empty
  // trip would hardly match it and its card would be missing from the list.
  const add = () => rows.add(emptyTrip(), { panel: true, keepUntouched: true, onApply: () => setQuery('') })
  usePageKeys(({ key }) => key === 'Escape' && rows.closePanel())
  // `openTrip` is still the trip of this render after `closePanel`, so its id can be used to bring
  // its card back into view.
  const backToList = () => {
    rows.closePanel()
    if (openTrip) rows.scrollTo(openTrip.id)
  }
  // Active only while the details cover the list. With two columns, going back has nothing to
  // uncover.
  useBackHandler(openTrip !== undefined && !isWide, backToList)
  // The totals count all trips, whatever the search. An open trip takes the place of the summary,
  // which otherwise stands above the list in one column and in the details area in two.
  const summary = !openTrip && <Summary totals={totalsOf(all, today)} today={today} currency={currency} />
  // Undefined hides the settings button in the list. The list gets a wrapper without arguments,
  // because its click event would otherwise arrive as `section`.
  const openSettings = canConfigure
    ? (section?: string) => void openPageSettings(page.id, section)
    : undefined

  // The key on `ErrorBoundary` changes with the trip. Opening another trip therefore mounts fresh
  // details, and an error in one trip does not keep the next from being shown.
  return (
    <RowsPageFrame rows={rows} space={space} heading={openTrip && !isWide ? titleOf(openTrip) : undefined}>
      <RowsBody
        rows={rows}
        skeleton={<TripsSkeleton />}
        empty={
          <FirstRows
            icon={Plane}
            title="No trips yet"
            description="Plan the next one day by day, keep what you spend, and remember the places you went."
            locked={locked}
            addLabel="New trip"
            onAdd={add}
            fillLabel="Show an example"
            onFill={rows.fill}
          />
        }
      >
        {!isWide && summary}
        <TripsColumns
          open={openTrip !== undefined}
          list={
            <TripList
              trips={sortTrips(
                all.filter((trip) => matchesQuery(trip, query)),
                today,
              )}
              ids={ids}
              openId={openTrip?.id}
              today={today}
              currency={currency}
              locked={locked}
              reveal={rows.reveal}
              query={query}
              onQuery={setQuery}
              onOpen={rows.openPanel}
              onAdd={add}
              onOpenSettings={openSettings && (() => openSettings())}
            />
          }
          detail={
            openTrip ? (
              <>
                {!isWide && (
                  <Button variant="ghost" size="sm" onClick={backToList} className="mb-3 -ml-2">
                    <ArrowLeft />
                    All trips
                  </Button>
                )}
                <ErrorBoundary
                  key={ids.key(openTrip.id)}
                  fallback={(retry) => (
                    <LoadFailed onRetry={retry}>
                      The details of this trip can’t be shown. They are still stored.
                    </LoadFailed>
                  )}
                >
                  <TripDetail
                    trip={openTrip}
                    pageId={page.id}
                    settings={settings}
                    locked={locked}
                    onPatch={(fields, label) => rows.patch(openTrip.id, fields, label)}
                    onDelete={() =>
                      rows.remove(openTrip.id, {
                        ask: confirmDelete,
                        description:
                          'Its plan, places and expenses go with it, and so do its photos on this device. Expenses sent to a Budget page are removed there too.',
                      })
                    }
                    onError={rows.warn}
                    onOpenSettings={openSettings}
                  />
                </ErrorBoundary>
              </>
            ) : (
              <>
                {isWide && summary}
                <p className="grid h-64 place-items-center rounded-card border border-dashed border-border-strong text-muted-foreground">
                  Pick a trip to see its plan.
                </p>
              </>
            )
          }
        />
      </RowsBody>
    </RowsPageFrame>
  )
}
