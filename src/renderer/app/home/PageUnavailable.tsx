import { FileQuestionMark } from 'lucide-react'
import { useNavigate } from 'react-router'
import { PageMessage } from '@/components/page/PageMessage'
import { Button } from '@/components/ui/Button'
import { HOME_ROUTE } from '@/workspace/routes'

const UNKNOWN = {
  title: 'We couldn’t find that page',
  text: 'It may have been deleted or moved, or the link is out of date. Your other pages are all where you left them.',
}
const NEWER = {
  title: 'This page needs a newer Nuvra',
  text: 'It was made in a newer version of the app. Update Nuvra to open it. Nothing on it is lost.',
}

/** Shown in place of a page that does not exist or, with `newer`, that needs a newer version of the app. */
export function PageUnavailable({ newer = false }: { newer?: boolean | undefined }) {
  const navigate = useNavigate()
  const { title, text } = newer ? NEWER : UNKNOWN
  return (
    <PageMessage icon={FileQuestionMark} title={title} text={text}>
      <Button onClick={() => void navigate(HOME_ROUTE, { replace: true })}>Go to Home</Button>
    </PageMessage>
  )
}
