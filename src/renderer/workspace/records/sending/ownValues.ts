type Values = Readonly<Record<string, unknown>>

/**
 * The values that this window has written with changes that were sent again, by row or page. Later changes of the window
 * replace them. Without this, they would count as somebody else's and win.
 */
export function createOwnValues() {
  let count = 0
  /** By row or page, and then by the number of the change. */
  const written = new Map<string, Map<number, Values>>()
  return {
    all: (id: string): Values => Object.assign({}, ...(written.get(id)?.values() ?? [])) as Values,
    /** Call this when a change is made. It numbers the changes in their order. */
    begin() {
      const number = ++count
      return {
        /** What the changes before this one have written. */
        earlier: (id: string) =>
          [...(written.get(id) ?? [])].flatMap(([other, values]) => (other < number ? [values] : [])),
        add: (id: string, values: Values) =>
          void written.set(id, new Map(written.get(id)).set(number, values)),
      }
    },
  }
}

export type OwnValues = ReturnType<typeof createOwnValues>
