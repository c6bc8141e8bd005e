/** A typed number with a point: a comma is a decimal mark unless three digits follow it, as in "1,500" but not "0,125". */
export const withPoint = (text: string) =>
  text.replace(/(?<=[1-9][\d,]*),(?=\d{3}(?!\d))/g, '').replaceAll(',', '.')
