/** As many columns as fit, each at least 20 rem wide where the window is. */
export const cardColumns = 'grid grid-cols-[repeat(auto-fill,minmax(min(20rem,100%),1fr))] gap-3.5'
