declare module '*?raw' {
  const text: string
  export default text
}

declare module '*?inline' {
  /** A "data:" address with the file's bytes. */
  const address: string
  export default address
}
