/** The colours of pills. The theme defines `--pill-<id>` for each. "grey" is the default. */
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

/** The icon colours to use for pill colours that are not icon colours themselves. */
const ICON_COLOR_SUBSTITUTES: Readonly<Record<string, string>> = {
  yellow: 'amber',
  mint: 'teal',
  sky: 'blue',
}

/** Returns the icon colour that fits a pill colour, such as for a dot or a part of a chart. */
export const iconColorOf = (pillColor = 'grey') => ICON_COLOR_SUBSTITUTES[pillColor] ?? pillColor

/**
 * The colours of page icons, charts, book jackets and avatars. The theme defines `--icon-<id>` for all but the first.
 */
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
