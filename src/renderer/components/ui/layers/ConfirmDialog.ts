import { lazyLayer } from '@/lib/lazyPage'

/** For screens that are there from the start; its code comes after them. */
export const ConfirmDialog = lazyLayer(async () => (await import('./Dialog')).ConfirmDialog)
