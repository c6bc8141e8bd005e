import { lazy, useState, type ComponentType } from 'react'

export interface LazyPage<Props extends object = object> {
  /** Fetches the page's code; whoever awaits it before drawing `Page` sees the page at once. */
  load: () => Promise<unknown>
  Page: ComponentType<Props>
}

/**
 * A component whose code arrives when it is first needed. Once the code is there the component itself is drawn:
 * whatever comes through `lazy` is held back by React for a moment, however fast it was.
 */
export function lazyPage<Props extends object>(load: () => Promise<ComponentType<Props>>): LazyPage<Props> {
  let ready: ComponentType<Props> | undefined
  const get = async () => (ready = await load())
  const Late = lazy(async () => ({ default: await get() })) as unknown as ComponentType<Props>
  function Page(props: Props) {
    // Chosen once, or a page on screen would start anew when its code has arrived.
    const [Chosen] = useState<ComponentType<Props>>(() => ready ?? Late)
    return <Chosen {...props} />
  }
  return { load: get, Page }
}
