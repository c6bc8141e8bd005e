import { useNavigate } from 'react-router'
import { CAPTURE_ROUTE } from '@/workspace/routes'

/** Opens the inbox in this tab, wherever else it is open. */
export function useInbox(): () => void {
  const navigate = useNavigate()
  return () => void navigate(CAPTURE_ROUTE)
}
