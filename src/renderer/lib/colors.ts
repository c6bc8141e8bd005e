/** The colours of pills; the theme has `--pill-<id>` for each. "grey" is the colour of every pill without one. */
export const PILL_COLORS = [
  { id: 'red', label: 'Red' },
  { id: 'amber', label: 'Amber' },
  { id: 'yellow', label: 'Yellow' },
  { id: 'orange', label: 'Orange' },
  { id: 'green', label: 'Green' },
  { id: 'mint', label: 'Mint' },
  { id: 'teal', label: 'Teal' },
  { id: 'blue', label: 'Blue' },
  { id: 'sky', label: 'Sky' },
  { id: 'violet', label: 'Violet' },
  { id: 'pink', label: 'Pink' },
  { id: 'grey', label: 'Grey' },
] as const

/** Of pill colours there are more than of icon colours; these stand in for the others. */
const INKS: Readonly<Record<string, string>> = { yellow: 'amber', mint: 'teal', sky: 'blue' }

/** The icon colour of what has a pill colour, such as a chart's part or a dot. */
export const inkOf = (pillColor = 'grey') => INKS[pillColor] ?? pillColor

/** The colours of page icons, charts, jackets and avatars; the theme has `--icon-<id>` for each but the first. */
export const ICON_COLORS = [
  { id: null, label: 'White' },
  { id: 'grey', label: 'Grey' },
  { id: 'red', label: 'Red' },
  { id: 'orange', label: 'Orange' },
  { id: 'amber', label: 'Amber' },
  { id: 'green', label: 'Green' },
  { id: 'teal', label: 'Teal' },
  { id: 'blue', label: 'Blue' },
  { id: 'violet', label: 'Violet' },
  { id: 'pink', label: 'Pink' },
  { id: 'brown', label: 'Brown' },
] as const
