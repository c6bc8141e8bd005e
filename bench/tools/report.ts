/**
 * Pads names to 62 characters, so that the figures line up.
 */
export const report = (name: string, figure: string) => console.log(`${name.padEnd(62)}${figure}`)
