/** As many columns as fit, each at least 20 rem wide, or as wide as a narrower window. */
export const cardColumns = 'grid grid-cols-[repeat(auto-fill,minmax(min(20rem,100%),1fr))] gap-3.5'
