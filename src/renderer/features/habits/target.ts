/** What may be typed for a target: 1 to 9999, or nothing. */
export const sanitiseTarget = (text: string) => text.replace(/\D/g, '').replace(/^0+/, '').slice(0, 4)
