import { clsx, type ClassValue } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

// Our own names for text sizes, radii and shadows. Without them, `text-page` would be taken for a colour and dropped
// beside `text-foreground`.
const merge = extendTailwindMerge({
  extend: {
    theme: {
      text: [
        'clock',
        'session',
        'amount',
        'page',
        'dialog',
        'section',
        'card',
        'body',
        'row',
        'small',
        'label',
        'tiny',
      ],
      radius: ['check', 'menu', 'control', 'field', 'box', 'popover', 'card', 'dialog', 'sheet', 'pill'],
      shadow: ['card', 'menu', 'dialog'],
    },
  },
})

/** Joins class names. If two of them set the same property, the later one wins. */
export function cx(...classes: ClassValue[]): string {
  return merge(clsx(classes))
}
