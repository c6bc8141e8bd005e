import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import type { PlacedPage } from '@/workspace/placedPages'
import { pageLabel } from '../sources'

interface PageChoiceProps {
  'aria-label': string
  pages: readonly PlacedPage[]
  /** Null stands for the first page. With the id of a deleted page, nothing is selected. */
  value: string | null | undefined
  onChange: (pageId: string) => void
}

export const PageChoice = ({ pages, value, ...props }: PageChoiceProps) => (
  <ChoiceField
    {...props}
    options={pages.map((page) => ({ id: page.id, label: pageLabel(page), color: 'grey' }))}
    value={value ?? pages[0]?.id}
    placeholder="Pick a page"
  />
)
