import { useEffect, useState, type ComponentType } from 'react'
import { fetchAgain } from './fetchAgain'

export interface LazyPage<Props extends object = object> {
  /** Fetches the code of the page. Once this has resolved, `Page` shows the page in its first frame. */
  load: () => Promise<unknown>
  Page: ComponentType<Props>
}

/**
 * Returns a component whose code is fetched when it is first rendered. It shows the page as soon as the code is there,
 * while React's `lazy` delays content that had to be waited for.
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

/** Registers code that the first frame does not need, to be fetched by `loadLayers`. */
export const loadLater = (load: () => Promise<unknown>): void => void later.push(load)

/**
 * Like `lazyPage`, but for everything that opens over a page, such as dialogs and menus. Nothing is rendered until it
 * first opens, and `loadLayers` has fetched its code by then.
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

/** Fetches everything that was registered for later, so that layers open without a delay. */
export async function loadLayers(): Promise<void> {
  await Promise.allSettled(later.splice(0).map((load) => load()))
}
