import { useToday } from '@/lib/today'
import { useTabState } from './tabState'

/** The day around which a tab shows a page. Without one of its own the tab goes along with today. */
export function useTabDay(key: string): [day: string, setDay: (day: string) => void] {
  const today = useToday()
  const [own, setOwn] = useTabState(key, '')
  return [own || today, (day) => setOwn(day === today ? '' : day)]
}
