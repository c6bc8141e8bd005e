import type { App, ServerContext } from '../../context.ts'

export function rowRoutes(_app: App, _context: ServerContext) {}
