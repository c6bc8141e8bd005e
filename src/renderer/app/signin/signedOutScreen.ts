import { lazyPage, loadLater } from '@/lib/lazyPage'

/**
 * The screen for signed-out users. Its code is loaded at once if there is no session at the start. Otherwise it is
 * loaded later, for when the user signs out.
 */
export const signedOutScreen = lazyPage(async () => (await import('./AuthScreen')).AuthScreen)
loadLater(signedOutScreen.load)
