import { QueryClient } from '@tanstack/react-query'

export const queryClient = new QueryClient({
  defaultOptions: {
    // The server may run on this machine: being offline is no reason to wait.
    queries: { refetchOnWindowFocus: false, retry: 1, staleTime: 60_000, networkMode: 'always' },
    mutations: { networkMode: 'always' },
  },
})
