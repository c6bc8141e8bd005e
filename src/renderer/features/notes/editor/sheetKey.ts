/** The key under which a tab stores the active sheet of a note. */
export const sheetKey = (pageId: string, itemId: string) => `notes:${pageId}:${itemId}:sheet`
