import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import type { PlacedPage } from '@/workspace/placedPages'
import { pageLabel } from '../sources'

interface PageChoiceProps {
  'aria-label': string
  pages: readonly PlacedPage[]
  /** None takes the first page; one that is gone shows as not chosen. */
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
