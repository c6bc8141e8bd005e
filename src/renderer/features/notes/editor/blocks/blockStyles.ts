import { cx } from '@/lib/cx'
import { isVoidBlock, type Block } from '../../model'

const HEADINGS = [
  'font-display text-[1.625em]/[1.23] font-semibold tracking-[-0.014em]',
  'font-display text-[1.3125em]/[1.333] font-semibold tracking-[-0.01em]',
  'font-display text-[1.0625em]/[1.412] font-semibold tracking-[-0.01em]',
] as const

const levelOf = ({ level = 2 }: Block) => Math.min(Math.max(Math.round(level), 1), 3)

/**
 * The font and line height of the text in a block. The handles beside it use them as well, to line up with the first
 * line.
 */
export const textStyles = (block: Block) =>
  block.type === 'heading' ? HEADINGS[levelOf(block) - 1] : 'text-[1em]/[1.65]'

const PADDING: Partial<Record<Block['type'], string>> = {
  quote: 'pt-1 pb-1',
  bullet: 'py-0.5',
  numbered: 'py-0.5',
  todo: 'py-0.5',
  link: 'py-1',
  table: 'pt-2',
  diagram: 'pt-2',
}

/** The padding above and below a block. */
export const paddingOf = (block: Block) =>
  block.type === 'heading' ? (levelOf(block) === 1 ? 'py-2' : 'py-1.5') : PADDING[block.type]

/** Lines up the handles with the first line of a block. */
export function handleStyles(block: Block): string | undefined {
  if (block.type === 'link' || block.type === 'table') return cx(paddingOf(block), '*:h-9')
  return cx(paddingOf(block), !isVoidBlock(block) && ['*:h-[1lh]', textStyles(block)])
}
