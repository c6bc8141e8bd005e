export const report = (name: string, figure: string) => console.log(`${name.padEnd(44)}${figure}`)
