import { clsx, type ClassValue } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

// Without our own names the merger takes `text-page` for a colour and drops it beside `text-foreground`.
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

/** Joins class names; of two that set the same property the later one wins. */
export function cx(...classes: ClassValue[]): string {
  return merge(clsx(classes))
}
