import { loadSessionEarly } from '@/lib/server/session'

// Every request to the server needs the tokens, so they are read while the rest of the code is starting.
void loadSessionEarly()
