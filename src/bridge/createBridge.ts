import type { EventName, Events, NuvraBridge, Operation, Operations, Unsubscribe } from './contract.ts'

/** How the web page reaches the host. Each shell has its own implementation. */
export interface BridgeLink {
  request(operation: Operation, args: unknown[]): Promise<unknown>
  subscribe(event: EventName, handler: (payload: unknown) => void): Unsubscribe
}

/**
 * Creates the object `nuvra`. The shells insert the source text of this function into the web page
 * (`createBridge.toString()`), so it must not use anything from outside itself.
 */
export function createBridge(
  link: BridgeLink,
  {
    platform,
    window,
    waitForHost,
  }: { platform: string; window: boolean; waitForHost?: NuvraBridge['waitForHost'] },
): NuvraBridge {
  const call =
    <O extends Operation>(operation: O) =>
    (...args: Operations[O]['args']) =>
      link.request(operation, args) as Promise<Operations[O]['result']>
  const on =
    <E extends EventName>(event: E) =>
    (handler: (payload: Events[E]) => void) =>
      link.subscribe(event, (payload) => handler(payload as Events[E]))

  const signOut = call('auth:sign-out')
  const onSignedIn = on('auth:signed-in')
  const onSignedOut = on('auth:signed-out')
  const onFired = on('reminders:fired')
  const bridge: NuvraBridge = {
    auth: {
      get: call('auth:get'),
      set: call('auth:set'),
      clear: call('auth:clear'),
      signIn: call('auth:sign-in'),
      cancel: call('auth:cancel'),
      submitCode: call('auth:submit-code'),
      signOut: (refresh) => signOut(refresh ?? null),
      onSignedIn: (handler) => onSignedIn(() => handler()),
      onSignInFailed: on('auth:sign-in-failed'),
      onNotOpened: on('auth:not-opened'),
      onSignedOut: (handler) => onSignedOut(() => handler()),
    },
    media: {
      pick: call('media:pick'),
      forget: call('media:forget'),
      list: call('media:list'),
      verify: call('media:verify'),
      url: (id) => 'nuvra-audio://' + encodeURIComponent(id),
    },
    reminders: {
      set: call('reminders:set'),
      onFired: (handler) =>
        onFired((reports: Events['reminders:fired'] | undefined) => handler(reports ?? [])),
    },
    system: {
      setLaunchAtLogin: call('system:set-launch-at-login'),
      getLaunchAtLogin: call('system:get-launch-at-login'),
      setBackground: call('system:set-background'),
      quit: call('system:quit'),
      onTrayChange: on('system:tray-changed'),
    },
    platform,
    ...(waitForHost && { waitForHost }),
  }
  if (window) {
    bridge.window = {
      minimize: call('window:minimize'),
      toggleMaximize: call('window:toggle-maximize'),
      close: call('window:close'),
      isMaximized: call('window:is-maximized'),
      toggleFullScreen: call('window:toggle-full-screen'),
      isFullScreen: call('window:is-full-screen'),
      onMaximizedChange: on('window:maximized-changed'),
    }
  }
  for (const group of Object.values(bridge)) Object.freeze(group)
  return Object.freeze(bridge)
}
