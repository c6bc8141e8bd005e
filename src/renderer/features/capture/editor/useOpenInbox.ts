import { useNavigate } from 'react-router'
import { CAPTURE_ROUTE } from '@/workspace/routes'

/** Returns a function that opens the inbox in this tab, even if another tab shows it already. */
export function useOpenInbox(): () => void {
  const navigate = useNavigate()
  return () => void navigate(CAPTURE_ROUTE)
}
