import { lazyLayer } from '@/lib/lazyPage'

/** For screens that are part of the first frame: the code of the dialog is loaded after them. */
export const ConfirmDialog = lazyLayer(async () => (await import('./Dialog')).ConfirmDialog)
