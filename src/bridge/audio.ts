interface SourceElement {
  src: unknown
  setAttribute: (name: string, value: unknown) => void
  getAttribute: (name: string) => string | null
}

interface Page {
  HTMLMediaElement: { prototype: SourceElement }
  HTMLSourceElement: { prototype: SourceElement }
  Audio: new (source?: unknown) => SourceElement
}

/**
 * Lets the web page use "nuvra-audio://<id>", although media players only accept web addresses. Media elements get
 * `base`, the address of the host's audio server, in place of the scheme. Scripts that read the address still get the
 * original one.
 *
 * Runs in the web page before its own scripts. The shells insert the source text of this function
 * (`swapAudioAddresses.toString()`), so it must not use anything from outside itself.
 */
export function swapAudioAddresses(base: string): void {
  const page = globalThis as unknown as Page
  const scheme = 'nuvra-audio://'
  const swap = (value: unknown, from: string, to: string) =>
    typeof value === 'string' && value.startsWith(from) ? to + value.slice(from.length) : value

  const swapProperty = (prototype: SourceElement, name: string) => {
    const own = Object.getOwnPropertyDescriptor(prototype, name)
    if (!own) return
    Object.defineProperty(prototype, name, {
      ...own,
      get(this: unknown) {
        return swap(own.get?.call(this), base, scheme)
      },
      set(this: unknown, value: unknown) {
        own.set?.call(this, swap(value, scheme, base))
      },
    })
  }

  for (const { prototype } of [page.HTMLMediaElement, page.HTMLSourceElement]) {
    swapProperty(prototype, 'src')
    swapProperty(prototype, 'currentSrc')
    const { setAttribute, getAttribute } = prototype
    prototype.setAttribute = function (name, value) {
      setAttribute.call(this, name, name.toLowerCase() === 'src' ? swap(value, scheme, base) : value)
    }
    prototype.getAttribute = function (name) {
      return swap(getAttribute.call(this, name), base, scheme) as string | null
    }
  }

  page.Audio = new Proxy(page.Audio, {
    construct(Player, [source]: unknown[]) {
      const player = new Player()
      if (source !== undefined) player.src = source
      return player
    },
  })
}
