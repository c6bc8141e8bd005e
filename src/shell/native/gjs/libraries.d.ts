// Types for libraries whose published types cannot be installed, or that have none. Only what is used is declared.

declare module 'gi://JavaScriptCore?version=4.1' {
  import JavaScriptCore from '@girs/javascriptcore-4.1'
  export default JavaScriptCore
}

declare module 'gi://Secret?version=1' {
  import type Gio from 'gi://Gio?version=2.0'

  type Callback = (source: unknown, result: Gio.AsyncResult) => void
  type Values = Record<string, string>
  interface Schema {
    readonly name: string
  }
  const Secret: {
    Schema: { new: (name: string, flags: number, attributes: Record<string, number>) => Schema }
    SchemaFlags: { NONE: number }
    SchemaAttributeType: { STRING: number }
    COLLECTION_DEFAULT: string
    password_lookup(schema: Schema, values: Values, cancel: Gio.Cancellable, done: Callback): void
    password_lookup_finish(result: Gio.AsyncResult): string | null
    password_store(
      schema: Schema,
      values: Values,
      collection: string,
      label: string,
      password: string,
      cancel: Gio.Cancellable,
      done: Callback,
    ): void
    password_store_finish(result: Gio.AsyncResult): boolean
  }
  export default Secret
}

declare module 'gi://Dbusmenu?version=0.4' {
  interface Menuitem {
    property_set(name: string, value: string): boolean
    child_append(child: Menuitem): boolean
    connect(signal: 'item-activated', handler: () => void): number
  }
  export interface Server {
    set_root(root: Menuitem): void
  }
  const Dbusmenu: {
    Menuitem: new () => Menuitem
    Server: new (properties: { dbus_object: string }) => Server
  }
  export default Dbusmenu
}
