import { useEffect, useState, type ComponentType } from 'react'
import { fetchAgain } from './fetchAgain'

export interface LazyPage<Props extends object = object> {
  /** Fetches the page's code; whoever awaits it before drawing `Page` sees the page at once. */
  load: () => Promise<unknown>
  Page: ComponentType<Props>
}

/**
 * A component whose code arrives when it is first needed, and which shows in the frame after that. React's own `lazy`
 * holds back what it has waited for, however short that was.
 */
export function lazyPage<Props extends object>(load: () => Promise<ComponentType<Props>>): LazyPage<Props> {
  let ready: ComponentType<Props> | undefined
  const get = async () => (ready = await load())
  function Page(props: Props) {
    const [Loaded, show] = useState(() => ready)
    useEffect(() => {
      if (Loaded) return
      let wanted = true
      get()
        .catch(() => fetchAgain(load, () => wanted))
        .then((page) => show(() => (ready = page)), console.error)
      return () => void (wanted = false)
    }, [Loaded])
    return Loaded ? <Loaded {...props} /> : null
  }
  return { load: get, Page }
}

const later: (() => Promise<unknown>)[] = []

/** Has `loadLayers` fetch something else that the first frame can do without. */
export const loadLater = (load: () => Promise<unknown>): void => void later.push(load)

/**
 * The same for what opens over the page, such as dialogs and menus. There is nothing of it before it opens for the
 * first time, and by then `loadLayers` has fetched its code.
 */
export function lazyLayer<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props & { open: boolean }> {
  const layer = lazyPage(load)
  loadLater(layer.load)
  return function Layer(props: Props & { open: boolean }) {
    const [used, setUsed] = useState(props.open)
    if (props.open && !used) setUsed(true)
    return used && <layer.Page {...props} />
  }
}

/** Fetches what was left for later, so that everything opens at once. */
export async function loadLayers(): Promise<void> {
  await Promise.allSettled(later.splice(0).map((load) => load()))
}
