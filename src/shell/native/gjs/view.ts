import GLib from 'gi://GLib?version=2.0'
import JavaScriptCore from 'gi://JavaScriptCore?version=4.1'
import WebKit2 from 'gi://WebKit2?version=4.1'
import { swapAudioAddresses } from '../../../bridge/audio.ts'
import type { EventName } from '../../../bridge/contract.ts'
import { createBridge } from '../../../bridge/createBridge.ts'
import type { PageOptions } from '../protocol.ts'
import { HOME, serveFiles } from './files.ts'
import type { Host } from './host.ts'
import { connectPage } from './page/connectPage.ts'
import { installBridge } from './page/installBridge.ts'

/** The only script world that can send messages to this process. */
const WORLD = 'bridge'

/** No other web page gets the bridge, in case one is ever loaded. */
const OWN_PAGES = `${HOME}*`

/**
 * The web process keeps the styles of all pages that were opened, some hundred megabytes in a working day, until it
 * uses half of this limit. By default the limit is 3 GB.
 */
const MEMORY_LIMIT_MB = 1000

/**
 * What the web page reports: a press on a drag handle, a double click there, that it has handled a press of the right
 * button, or its first visible content.
 */
type PageReport = 'drag' | 'toggle' | 'menu' | 'rendered'

/** Creates the web view with its storage, the files of the interface and the bridge. */
export function createView(options: PageOptions, host: Host, onReport: (report: PageReport) => void) {
  const memory = WebKit2.MemoryPressureSettings.new()
  memory.set_memory_limit(MEMORY_LIMIT_MB)
  const context = new WebKit2.WebContext({
    memory_pressure_settings: memory,
    website_data_manager: new WebKit2.WebsiteDataManager({
      base_data_directory: options.dataFolder,
      base_cache_directory: `${options.dataFolder}/cache`,
    }),
  })
  context.set_sandbox_enabled(options.sandbox)
  // "C.UTF-8" means that no language is set. WebKit would take it for a language, sort "Z" before "a" and write
  // "1780.5" instead of "1,780.5".
  if (GLib.get_language_names()[0]?.startsWith('C.')) context.set_preferred_languages(['en-US'])
  serveFiles(context, host)
  // Allows notifications without a question, since they are the user's own reminders.
  context.connect('initialize-notification-permissions', () => {
    context.initialize_notification_permissions([WebKit2.SecurityOrigin.new_for_uri(HOME)], [])
  })

  const settings = new WebKit2.Settings()
  // Without a graphics card, rendering on the processor is faster than emulating a card.
  if (!GLib.file_test('/dev/dri/renderD128', GLib.FileTest.EXISTS)) {
    settings.set_hardware_acceleration_policy(WebKit2.HardwareAccelerationPolicy.NEVER)
  }
  const view = new WebKit2.WebView({
    web_context: context,
    settings,
    user_content_manager: connectScripts(options, host, onReport),
    website_policies: new WebKit2.WebsitePolicies({ autoplay: WebKit2.AutoplayPolicy.ALLOW }),
  })
  // The interface has its own tooltips.
  view.connect('notify::has-tooltip', () => {
    if (view.has_tooltip) view.has_tooltip = false
  })
  // Running any script starts the web process. That takes as long as everything else together, so it starts early.
  view.evaluate_javascript('0', -1, null, null, null, null)
  let lastEnd = 0
  view.connect('web-process-terminated', () => {
    // If the web process crashes again and again, it must not keep the machine busy.
    setTimeout(() => view.reload(), Date.now() - lastEnd < 10_000 ? 3000 : 0)
    lastEnd = Date.now()
  })
  return view
}

function connectScripts(options: PageOptions, host: Host, onReport: (report: PageReport) => void) {
  const { UserContentInjectedFrames: frames, UserScriptInjectionTime: time, UserScript } = WebKit2
  const scripts = new WebKit2.UserContentManager()
  for (const script of [
    textOfCall(swapAudioAddresses, options.audioBase),
    textOfCall(installBridge, createBridge, options.platform),
  ]) {
    scripts.add_script(new UserScript(script, frames.TOP_FRAME, time.START, [OWN_PAGES], null))
  }
  scripts.add_script(
    UserScript.new_for_world(textOfCall(connectPage), frames.TOP_FRAME, time.START, WORLD, [OWN_PAGES], null),
  )

  scripts.register_script_message_handler_with_reply('host', WORLD)
  scripts.connect('script-message-with-reply-received::host', (_, message, reply) => {
    const [kind, text] = message.to_string().split(/ (.*)/s) as [PageReport | 'call', string]
    const answer = (result: object) =>
      reply.return_value(JavaScriptCore.Value.new_string(message.get_context(), JSON.stringify(result)))
    if (kind === 'call') {
      const { id, operation, args } = JSON.parse(text) as { id: number; operation: string; args: unknown[] }
      host.request('call', operation, args).then(
        (result) => answer({ id, result }),
        (error: unknown) => answer({ id, error: (error as Error).message }),
      )
    } else {
      onReport(kind)
      answer({})
    }
    return true
  })
  return scripts
}

/** Returns a script that calls this function. Functions among the arguments are inserted as source text, too. */
function textOfCall<Args extends unknown[]>(call: (...args: Args) => void, ...args: Args) {
  const values = args.map((value) => (typeof value === 'function' ? value.toString() : JSON.stringify(value)))
  return `(${call.toString()})(${values.join(', ')})`
}

/** Sends an event to the web page. The event is dropped if the web page has not loaded yet. */
export function emit(view: WebKit2.WebView, name: EventName, payload: unknown) {
  const event = new GLib.Variant('s', JSON.stringify({ name, payload }))
  const values = new GLib.Variant('a{sv}', { event })
  view.call_async_javascript_function('globalThis.nuvraEmit?.(event)', -1, values, WORLD, null, null, null)
}

/** Asks the web page whether the thumb of a scroll bar is at this point. */
export function askForThumb(view: WebKit2.WebView, x: number, y: number, done: (isOnThumb: boolean) => void) {
  const values = new GLib.Variant('a{sv}', { x: new GLib.Variant('d', x), y: new GLib.Variant('d', y) })
  const call = 'return globalThis.nuvraOnThumb?.(x, y) ?? false'
  view.call_async_javascript_function(call, -1, values, WORLD, null, null, (_, result) => {
    try {
      done(view.call_async_javascript_function_finish(result).to_boolean())
    } catch {
      // The web page is still loading.
      done(false)
    }
  })
}

/** How long the web page may take to save its changes. */
const SAVING_MS = 2000

/** Lets the web page save its changes before the window closes. Calls `done` when it has finished or takes too long. */
export function saveChanges(view: WebKit2.WebView, done: () => void) {
  setTimeout(done, SAVING_MS)
  view.call_async_javascript_function('await globalThis.nuvraSave?.()', -1, null, WORLD, null, null, done)
}
