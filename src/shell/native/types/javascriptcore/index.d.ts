// The part of JavaScriptCore that the window process uses. The published types cannot be installed.
declare namespace JavaScriptCore {
  interface Context {
    get_value(name: string): Value
  }
  class Value {
    static new_string(context: Context, text: string): Value
    static new_undefined(context: Context): Value
    to_string(): string
    to_boolean(): boolean
    to_json(indent: number): string
    get_context(): Context
  }
}
export default JavaScriptCore
