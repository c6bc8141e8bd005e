import { useToday } from '@/lib/useToday'
import { useTabState } from './tabState'

/** The day that a tab shows. As long as the user has not chosen one, it is today. */
export function useTabDay(key: string): [day: string, setDay: (day: string) => void] {
  const today = useToday()
  const [own, setOwn] = useTabState(key, '')
  return [own || today, (day) => setOwn(day === today ? '' : day)]
}
