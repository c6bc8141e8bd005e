import { lazyPage, loadLater } from '@/lib/lazyPage'

/** What a signed-out user sees: a start without a session asks for it at once, an open workspace for whoever logs out. */
export const signedOutScreen = lazyPage(async () => (await import('./AuthScreen')).AuthScreen)
loadLater(signedOutScreen.load)
