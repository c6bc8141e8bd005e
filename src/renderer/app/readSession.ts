import { loadSessionEarly } from '@/lib/server/session'

// Whatever the page asks the server for waits for the tokens: they are asked for while the rest of its code starts.
void loadSessionEarly()
