import { useAuth } from '@/lib/auth'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'

/** The names of the spaces and pages, and the way out. */
export function Overview() {
  const { spaces } = useSpaces()
  const { signOut } = useAuth()
  return (
    <main className="mx-auto flex h-full max-w-160 flex-col gap-6 overflow-auto p-8">
      <h1 className="font-display text-page">Nuvra</h1>
      {spaces.map((space) => (
        <section key={space.id}>
          <h2 className="font-display text-section">{space.name}</h2>
          <ul className="mt-2 divide-y divide-border rounded-card border border-border bg-card">
            {space.pages.map((page) => (
              <li key={page.id} className="px-4 py-2">
                {page.name}
              </li>
            ))}
          </ul>
        </section>
      ))}
      <button
        type="button"
        className="self-start rounded-control border border-border-strong px-3 py-1.5"
        onClick={() => void signOut()}
      >
        Log out
      </button>
    </main>
  )
}
