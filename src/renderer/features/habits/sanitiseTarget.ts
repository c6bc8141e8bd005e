/** Limits the typed target to 1 to 9999. The text may be empty. */
export const sanitiseTarget = (text: string) => text.replace(/\D/g, '').replace(/^0+/, '').slice(0, 4)
